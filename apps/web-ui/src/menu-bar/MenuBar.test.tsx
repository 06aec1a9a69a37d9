// @vitest-environment jsdom

import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { RequestChannel } from '@brondal/shared/messages/index.ts'
import { act } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { writeSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { MenuBar } from './MenuBar.tsx'

const own: TreeNode = {
  id: 'u-1',
  type: 'user',
  name: 'Ada',
  parentId: 'ch-1',
  flags: ['self', 'channel-commander'],
}
const disconnect = vi.fn()

beforeEach(() => {
  localStorage.clear()
  vi.clearAllMocks()
  resetStore({ disconnect })
})

async function openWith(...services: RequestChannel[]) {
  const { served, invoke } = connectBridge()
  served.push('app.openConnectWindow', 'app.quit', ...services)
  const page = await draw(<MenuBar />)
  const entriesOf = async (menu: string) => {
    const trigger = page.querySelector(`[data-menu="${menu}"]`)
    if (!trigger) return null
    await fire(trigger, new MouseEvent('mousedown', { bubbles: true }))
    return [...page.querySelectorAll<HTMLButtonElement>('[role=menu] button')]
  }
  return { page, invoke, entriesOf }
}

async function press(keys: string) {
  const parts = keys.split('+')
  const event = new KeyboardEvent('keydown', {
    key: parts.at(-1),
    ctrlKey: parts.includes('Ctrl'),
    shiftKey: parts.includes('Shift'),
    altKey: parts.includes('Alt'),
    bubbles: true,
    cancelable: true,
  })
  await fire(document.body, event)
  return event.defaultPrevented
}

test('the audio profile that stands out is the one people talk with, wherever they chose that', async () => {
  const { entriesOf } = await openWith('voice.setInputDevice')
  await act(async () => {
    writeSetting('brondal.settings.audio.pushToTalk', false)
    writeSetting('brondal.settings.audio.voiceActivation', true)
  })
  const labels = (await entriesOf('self'))!.map(({ textContent }) => textContent)
  expect(labels.filter((label) => label!.includes('✓'))).toEqual(['Audio: ✓ Sprachaktivierung'])
})

test('what nobody serves yet stands in no menu, and neither does a menu without entries', async () => {
  const { entriesOf } = await openWith()
  const labels = (await entriesOf('connections'))!.map(({ textContent }) => textContent)
  expect(labels[0]).toBe('VerbindenStrg+S')
  expect(labels.join()).not.toContain('Serverliste')
  expect(await entriesOf('permissions')).toBeNull()
})

test('an entry waits for both its request and its dialog', async () => {
  useClientStore.setState({ isDialogOffered: () => false })
  const { entriesOf } = await openWith('connection.listBans')
  expect(await entriesOf('permissions')).toBeNull()
  useClientStore.setState({ isDialogOffered: () => true })
  const { entriesOf: withDialogs } = await openWith('connection.listBans')
  expect((await withDialogs('permissions'))!.map(({ textContent }) => textContent)).toEqual(['Ban-Liste'])
})

test('entries follow the connection and the own client', async () => {
  useClientStore.setState({ activeConnectionId: 'home', connectionState: 'connected', tree: [own] })
  const { entriesOf, invoke } = await openWith()
  expect((await entriesOf('connections'))!.every(({ disabled }) => !disabled)).toBe(true)
  const [commander] = (await entriesOf('self'))!
  expect(commander!.getAttribute('aria-checked')).toBe('true')
  invoke.mockRejectedValueOnce(Object.assign(new Error(), { id: 2568 }))
  await fire(commander!, new MouseEvent('click', { bubbles: true }))
  expect(invoke).toHaveBeenCalledWith('connection.setOwnChannelCommander', { enabled: false }, 'home')
  expect(useClientStore.getState().eventLog[0]).toMatchObject({
    text: 'Dafür fehlt dir das Recht „b_client_use_channel_commander“.',
    level: 'warn',
  })
})

test.each([
  { keys: 'Ctrl+s', asks: ['app.openConnectWindow'] },
  { keys: 'Ctrl+Q', asks: ['app.quit'] },
  { keys: 'Ctrl+L', asks: ['app.openLogsFolder'] },
  { keys: 'Ctrl+Shift+L', asks: ['app.openServerListWindow'] },
  { keys: 'Alt+p', asks: ['app.openSettingsWindow'] },
  // The entry is there, but cannot be chosen now.
  { keys: 'Ctrl+F3', asks: [], taken: true },
  // Nobody serves it.
  { keys: 'Ctrl+I', asks: [], taken: false },
  { keys: 's', asks: [], taken: false },
])('$keys asks for $asks', async ({ keys, asks, taken = true }) => {
  const { invoke } = await openWith(
    'app.openLogsFolder',
    'app.openServerListWindow',
    'app.openSettingsWindow',
    'app.openPermissionEditorWindow',
  )
  invoke.mockClear()
  expect(await press(keys)).toBe(taken)
  expect(invoke.mock.calls.map(([name]) => name)).toEqual(asks)
})

test('the menu names the key that people have chosen to disconnect, and leaves it to the hotkeys', async () => {
  useClientStore.setState({ connectionState: 'connected' })
  writeSetting('brondal.hotkeys', { disconnect: 'ctrl+e' })
  const { entriesOf } = await openWith()
  // The hotkeys listen to it themselves: a second disconnect would close the next tab, too.
  await press('Ctrl+e')
  expect(disconnect).not.toHaveBeenCalled()
  const texts = (await entriesOf('connections'))!.map(({ textContent }) => textContent)
  expect(texts).toContainEqual(expect.stringContaining('+E'))
})
