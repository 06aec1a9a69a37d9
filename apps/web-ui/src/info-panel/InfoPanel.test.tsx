// @vitest-environment jsdom
import type { ChannelInfo, ServerInfo, UserInfo } from '@brondal/shared/info-panel/records.ts'
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { upsertContact } from '../contacts/contacts.ts'
import { optimisticUserInfo } from '../selection/placeholders.ts'
import type { ClientStore } from '../store/all-subjects.ts'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { client, one } from '../testing/two-servers.ts'
import { useInfoVideoDock } from '../video/info-video-dock.ts'
import { InfoPanel } from './InfoPanel.tsx'

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
})
afterEach(() => void vi.useRealTimers())

const bob: UserInfo = {
  ...optimisticUserInfo(client(5, 'Bob'), one.tree),
  uniqueId: 'uid-Bob',
  avatarHash: 'bobs',
  ping: 30,
}
const lobby: ChannelInfo = {
  id: 'ch-1',
  name: 'Lobby',
  codec: 'Opus Voice',
  properties: [],
  currentClients: 2,
  maxClients: 25,
  moderated: true,
  topic: ' ',
  description: 'Old [b]rules[/b]',
}

async function open(state: Partial<ClientStore>) {
  resetStore({ connectionState: 'connected', activeConnectionId: 'a', tree: one.tree, ...state })
  const page = await draw(<InfoPanel />)
  const set = (change: Partial<ClientStore>) => act(async () => useClientStore.setState(change))
  return { page, set }
}

test('answers about somebody never appear under the next name', async () => {
  const late: ((answer: unknown) => void)[] = []
  connectBridge(() => new Promise((resolve) => late.push(resolve)))
  const { page, set } = await open({ selectedNodeId: 'u-5', userInfo: bob })
  // On the next server, the same id is somebody else.
  const eve = { ...bob, nickname: 'Eve', uniqueId: 'uid-Eve', avatarHash: undefined, ping: null }
  await set({ activeConnectionId: 'b', userInfo: eve })
  const [avatar, ping] = late.splice(0, 2)
  await act(async () => {
    avatar!({ status: 'loaded', url: 'data:bob', pingMs: 44 })
    ping!({ status: 'loaded', url: 'data:bob', pingMs: 44 })
  })
  expect(page.querySelector('img')).toBeNull()
  expect(page.textContent).toMatch(/Ping….*Eve/)
  await act(async () => late[0]!({ pingMs: 12.4 }))
  expect(page.querySelector('dd.success')!.textContent).toBe('12 ms')
  await act(async () => vi.advanceTimersByTime(5_000))
  await act(async () => late[1]!({ pingMs: 2_000 }))
  expect(page.querySelector('dd.error')!.textContent).toBe('2000 ms')
})

test('whoever ignores somebody’s avatar does not even load it', async () => {
  const { invoke } = connectBridge(() => ({ status: 'loaded', url: 'data:bob' }))
  const contact = upsertContact('uid-Bob', { customName: 'Robert', displayMode: 'custom-only' })
  const { page } = await open({ selectedNodeId: 'u-5', userInfo: bob })
  expect(page.querySelector('h1')!.textContent).toBe('Robert')
  expect(page.querySelector('img')).not.toBeNull()

  invoke.mockClear()
  await act(async () => upsertContact('uid-Bob', { ignore: { ...contact.ignore, avatar: true } }))
  expect(page.querySelector('img')).toBeNull()
  expect(invoke).not.toHaveBeenCalledWith('connection.resolveAvatar', expect.anything(), 'a')
})

test.each([
  { selectedNodeId: 'u-5', shown: 'Zuhause' },
  { selectedNodeId: 'ch-1', shown: 'Lade…' },
])('without details of $selectedNodeId people see $shown', async ({ selectedNodeId, shown }) => {
  // Somebody who is selected as one of several has none.
  const { page } = await open({ selectedNodeId, serverInfo: { name: 'Zuhause' } as ServerInfo })
  expect(page.textContent).toContain(shown)
})

test('a description that somebody is writing stands in place of the old one, on its own server', async () => {
  const { page, set } = await open({ selectedNodeId: 'ch-1', channelInfo: lobby })
  expect(page.textContent).toMatch(/ModeriertJa.*Clients2 \/ 25.*Keine.*Kein Thema.*Old rules/)
  const preview = { channelId: 'ch-1', description: 'New' }
  await set({ channelDescriptionPreview: { ...preview, connectionId: 'b' } })
  expect(page.textContent).toContain('Old rules')
  await set({ channelDescriptionPreview: { ...preview, connectionId: 'a' } })
  expect(page.textContent).toContain('BeschreibungNew')
  await set({ channelDescriptionPreview: { ...preview, description: ' ' } })
  expect(page.textContent).toContain('Keine Beschreibung')
})

test('videos have a place before there are any, and tabs as soon as there are some', async () => {
  const { page } = await open({ selectedNodeId: 'ch-1', channelInfo: lobby })
  const dock = useInfoVideoDock.getState()
  const shownViews = () =>
    [...page.querySelectorAll<HTMLElement>('.info-views > *')].map(({ hidden }) => !hidden)
  expect([dock.slot?.isConnected, page.querySelector('[role="tab"]'), shownViews()]).toEqual([
    true,
    null,
    [false, true],
  ])
  await act(async () => {
    dock.setVideoCount(2)
    await vi.dynamicImportSettled()
  })
  const [info, video] = page.querySelectorAll<HTMLElement>('[role="tab"]')
  await act(async () => video!.click())
  expect([video!.textContent, shownViews()]).toEqual(['Video 2', [true, false]])
  await act(async () => info!.click())
  expect(shownViews()).toEqual([false, true])

  await act(async () => video!.click())
  await act(async () => dock.setVideoCount(0))
  expect([page.querySelector('[role="tab"]'), shownViews()]).toEqual([null, [false, true]])
})
