// @vitest-environment jsdom

import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import { act } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { promptForConnectNickname } from '../identity/nickname.ts'
import type { ClientStore } from '../store/all-subjects.ts'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { AppMain } from './AppMain.tsx'

const tree: TreeNode[] = [{ id: 'server-root', type: 'server', name: 'Testserver', parentId: null }]
const tab = (id: string) => ({ id, label: '', address: `${id}.example`, state: 'connected' }) as const
const connected = { connectionState: 'connected', activeConnectionId: 'a', tree } as const

beforeEach(() => {
  localStorage.clear()
  resetStore({ bootstrap: async () => {} })
})

async function open(state: Partial<ClientStore> = {}) {
  useClientStore.setState(state)
  const bridge = connectBridge((name) => (name === 'chat.getMessages' ? [] : undefined))
  return { ...bridge, page: await draw(<AppMain />) }
}
const click = (element: Element) => fire(element, new MouseEvent('click', { bubbles: true, detail: 1 }))

test('without a server, the way to one is in sight', async () => {
  const connectBookmark = vi.fn(async () => {})
  useClientStore.setState({ connectBookmark })
  const bookmark = { id: 'b', label: 'Zuhause', address: 'home.example', nickname: 'Ada' }
  const { page, invoke } = await open({ bookmarks: [bookmark] })
  const [connect, home] = page.querySelectorAll('main button')
  await click(connect!)
  expect(invoke).toHaveBeenCalledWith('app.openConnectWindow', undefined)
  await click(home!)
  expect(connectBookmark).toHaveBeenCalledWith(bookmark)
})

test('whoever connects without a nickname is asked for one, and for one at a time', async () => {
  const { page } = await open()
  const answers: (string | null)[] = []
  await act(async () => {
    for (const name of ['Ada', 'Zoë']) promptForConnectNickname(name).then((answer) => answers.push(answer))
  })
  for (const name of ['Ada', 'Zoë']) {
    expect(page.querySelector('dialog input')).toHaveProperty('value', name)
    const submit = new SubmitEvent('submit', { bubbles: true, cancelable: true })
    await fire(page.querySelector('dialog form')!, submit)
  }
  expect(answers).toEqual(['Ada', 'Zoë'])
  expect(page.querySelector('dialog')).toBeNull()
})

test('regions come and go as people choose, and the chat stays as it is', async () => {
  const { page, emit } = await open({ ...connected, connections: [tab('a')] })
  const chat = page.querySelector('.chat')
  expect(page.querySelector('[role=tree]')).not.toBeNull()
  expect(page.querySelector('.server-tabs')).toBeNull()
  const dividers = () => page.querySelectorAll('main [role=separator]').length
  expect(dividers()).toBe(2)

  // The tree has the room of the details.
  await act(async () => emit('app.viewPreferencesChanged', { showInfoPanel: false } as never))
  expect(dividers()).toBe(1)

  const view = { showToolbar: false, showStatusBar: false, channelTreePoppedOut: true }
  await act(async () => emit('app.viewPreferencesChanged', view as never))
  expect(page.querySelector('[role=toolbar], .status-bar, [role=tree]')).toBeNull()
  expect(page.querySelector('.chat')).toBe(chat)
})

test('a tab can be closed without being shown first', async () => {
  const actions = { setActiveConnection: vi.fn(async () => {}), disconnect: vi.fn(async () => {}) }
  useClientStore.setState(actions)
  const { page } = await open({ ...connected, connections: [tab('a'), tab('b')] })
  await click(page.querySelector('[aria-label="b.example trennen"]')!)
  expect(actions.disconnect).toHaveBeenCalledWith('b')
  expect(actions.setActiveConnection).not.toHaveBeenCalled()
})

test('whoever has reached a server writes there at once, unless they are busy elsewhere', async () => {
  const { page } = await open({ ...connected, connectionState: 'connecting', connections: [tab('a')] })
  const inState = (connectionState: ConnectionState) =>
    act(async () => useClientStore.setState({ connectionState }))
  await inState('connected')
  expect(document.activeElement).toBe(page.querySelector('textarea'))

  const menu = page.querySelector<HTMLElement>('[role=menubar] button')!
  menu.focus()
  await inState('reconnecting')
  await inState('connected')
  expect(document.activeElement).toBe(menu)
})

test('a lost connection tells when it is tried again, beside the way to stop that', async () => {
  vi.useFakeTimers({ toFake: ['performance', 'setInterval', 'clearInterval'] })
  const disconnect = vi.fn(async () => {})
  const { page } = await open({
    connectionState: 'reconnecting',
    connections: [tab('a')],
    activeConnectionId: 'a',
    nextAttempts: { a: performance.now() + 8000 },
    disconnect,
  })
  expect(page.querySelector('main')!.textContent).toContain('Nächster Versuch in 8 s')
  await act(async () => vi.advanceTimersByTime(3000))
  expect(page.querySelector('main')!.textContent).toContain('Nächster Versuch in 5 s')
  await act(async () => useClientStore.setState({ nextAttempts: { a: performance.now() + 30 * 86_400_000 } }))
  expect(page.querySelector('main')!.textContent).toContain('Verbinde erneut… in 30 Tagen')
  await click(page.querySelector('main button')!)
  expect(disconnect).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
