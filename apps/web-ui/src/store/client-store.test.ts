// @vitest-environment jsdom
import type { ChatMessage } from '@brondal/shared/records/chat.ts'
import type { TreeNode } from '@brondal/shared/records/tree-info.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { connectServerTabs, type TestServer } from '../testing/server-tabs.ts'
import { createClientStore } from './client-store.ts'
import type { ClientState } from './state.ts'

beforeEach(() => localStorage.clear())

const client = (clid: number, nickname: string, flags: string[] = []): TreeNode => ({
  id: `u-${clid}`,
  type: 'user',
  name: nickname,
  parentId: 'ch-1',
  flags,
  meta: { clid, nickname, uid: `uid-${nickname}` },
})

function serverCalled(name: string, clients: TreeNode[], flags: string[] = []): TestServer {
  const lobby: TreeNode = { id: 'ch-1', type: 'channel', name: `${name} Lobby`, parentId: null, flags }
  const root: TreeNode = { id: 'server-root', type: 'server', name, parentId: null }
  return {
    name,
    address: `${name.toLowerCase()}.example`,
    tree: [{ ...root, children: [{ ...lobby, children: clients }] }],
    messages: [line({ channelId: 'server-root', text: `Welcome to ${name}` })],
  }
}

let lines = 0
const line = (message: Partial<ChatMessage>): ChatMessage => ({
  id: `m${++lines}`,
  channelId: 'ch-1',
  timestamp: 1,
  author: 'Bob',
  text: 'hi',
  ...message,
})

const one = serverCalled('One', [client(1, 'Ada', ['self']), client(5, 'Bob')])
const two = serverCalled('Two', [client(1, 'Ada', ['self']), client(5, 'Eve')], ['password'])

/** A window whose store is connected to both servers, in 'tab-1' and 'tab-2'. The second one is shown. */
async function connectToBoth(answers?: Record<string, (payload: never) => unknown>) {
  const main = connectServerTabs([one, two], answers)
  const store = createClientStore()
  await store.getState().bootstrap()
  await store.getState().connect({ address: one.address, nickname: 'Ada' })
  await store.getState().connect({ address: two.address, nickname: 'Ada', newTab: true })
  return { ...main, store, state: store.getState }
}

const shown = ({ activeConnectionId, serverInfo, tree, chatMessages }: ClientState) => [
  activeConnectionId,
  serverInfo?.name,
  tree[0]?.name,
  chatMessages[0]?.text,
]

test('people switch tabs faster than the answers come', async () => {
  const { state, holdBack } = await connectToBoth()
  expect(shown(state())).toEqual(['tab-2', 'Two', 'Two', 'Welcome to Two'])
  expect(state().statusText).toBe('Verbunden als Ada')

  const releaseTree = holdBack('connection.getTree')
  const releaseChat = holdBack('chat.getMessages')
  const switches = ['tab-1', 'tab-2', 'tab-1'].map((id) => state().setActiveConnection(id))
  releaseTree()
  await vi.waitFor(() => expect(shown(state())).toEqual(['tab-1', 'One', 'One', undefined]))
  switches.push(state().setActiveConnection('tab-2'))
  await vi.waitFor(() => expect(shown(state())).toEqual(['tab-2', 'Two', 'Two', undefined]))
  releaseChat()
  await Promise.all(switches)
  expect(shown(state())).toEqual(['tab-2', 'Two', 'Two', 'Welcome to Two'])
})

test('what happens on another tab waits there until people come to it', async () => {
  const { state, emit } = await connectToBoth()
  emit('connection.treeChanged', { connectionId: 'tab-1', tree: [] })
  emit('connection.stateChanged', { connectionId: 'tab-1', state: 'reconnecting' })
  emit('chat.messageAdded', line({ connectionId: 'tab-1', channelId: 'pm-uid-uid-Bob', targetMode: 1 }))
  emit('chat.messageAdded', line({ connectionId: 'tab-1', channelId: 'server-root', system: true }))
  expect(shown(state())).toEqual(['tab-2', 'Two', 'Two', 'Welcome to Two'])
  expect([state().connectionState, state().unreadChatTabs]).toEqual(['connected', []])

  await state().setActiveConnection('tab-1')
  expect(state()).toMatchObject({
    activeChatChannelId: 'server-root',
    unreadChatTabs: ['pm-uid-uid-Bob'],
    chatTabLabels: { 'pm-uid-uid-Bob': 'Bob' },
  })
  await state().setActiveConnection('tab-2')
  expect(state().chatTabs).not.toContain('pm-uid-uid-Bob')
})

test('a private chat goes on under the unique id of the partner', async () => {
  const { state, emit } = await connectToBoth()
  await state().openChat('pm-5', 'Eve')
  emit('chat.messageAdded', line({ connectionId: 'tab-2', channelId: 'pm-5', author: 'Eve', text: 'psst' }))
  expect(state()).toMatchObject({
    activeChatChannelId: 'pm-uid-uid-Eve',
    unreadChatTabs: [],
    chatMessages: [{ text: 'psst' }],
    chatTabLabels: { 'pm-uid-uid-Eve': 'Eve' },
  })
  expect(state().chatTabs).not.toContain('pm-5')

  // What is said elsewhere meanwhile is marked, and only our name or words are highlighted.
  emit('chat.messageAdded', line({ connectionId: 'tab-2', channelId: 'ch-1', text: 'where is ada?' }))
  emit('chat.messageAdded', line({ connectionId: 'tab-2', channelId: 'ch-99' }))
  expect(state().unreadChatTabs).toEqual(['ch-1'])
  state().closeChat('pm-uid-uid-Eve')
  expect(state().activeChatChannelId).toBe('server-root')
})

test('a change of tab ends what was meant for somebody on the tab before', async () => {
  const { state, store } = await connectToBoth()
  await state().joinChannel('ch-1')
  expect(state().channelPasswordRequest).toEqual({ channelId: 'ch-1', channelName: 'Two Lobby' })
  const eve = { clientId: 5, nickname: 'Eve' }
  store.setState({
    pokeSendTarget: eve,
    volumeDialogTarget: { ...eve, uniqueId: null },
    clientConnectionInfoTarget: eve,
    adminTool: { mode: 'complaintForm', targetDatabaseId: 3 },
    kickRequest: { ...eve, reasonId: 5, connectionId: 'tab-2' },
    banRequest: { ...eve, connectionId: 'tab-1' },
  })
  const moving = state().moveClientsToChannel([5], 'ch-1')
  await state().setActiveConnection('tab-1')
  await moving
  expect(state()).toMatchObject({
    channelPasswordRequest: null,
    pokeSendTarget: null,
    volumeDialogTarget: null,
    clientConnectionInfoTarget: null,
    adminTool: null,
    kickRequest: null,
    banRequest: { connectionId: 'tab-1' },
  })
  expect(window.brondal!.invoke).not.toHaveBeenCalledWith('connection.moveClient', expect.anything())
})

test('a refused password is told where it was typed, other refusals in passing', async () => {
  const refuse = (message: string) => () => Promise.reject(new Error(message))
  const { state } = await connectToBoth({
    'connection.joinChannel': refuse('Channel-Passwort ist falsch'),
    'connection.moveClients': refuse('Unzureichende Client-Berechtigungen'),
  })
  await state().joinChannel('ch-1')
  await state().joinChannel('ch-1', 'guess')
  expect(state().channelPasswordError).toBe('Channel-Passwort ist falsch')

  state().addNodesToSelection(['u-5', 'ch-1', 'u-1'])
  const ids = state().resolveMoveClientIds(client(5, 'Eve'))
  await state().moveClientsToChannel(ids, 'ch-1', 'secret')
  expect([ids, state().uiToast, state().selectedNodeIds]).toEqual([
    [5, 1],
    'Unzureichende Client-Berechtigungen',
    [],
  ])
})

test('an action that waits for an answer hits nobody on the next tab', async () => {
  const deleteBan = vi.fn()
  const { state, served, holdBack } = await connectToBoth({
    'connection.listBans': () => [{ banId: 7, uid: 'uid-Eve' }],
    'connection.deleteBan': deleteBan,
  })
  const eve = client(5, 'Eve')
  await state().handleContextAction('user.unban', eve)
  expect(deleteBan).not.toHaveBeenCalled()

  served.push('connection.deleteBan')
  const release = holdBack('connection.listBans')
  const unbanning = state().handleContextAction('user.unban', eve)
  await state().setActiveConnection('tab-1')
  release()
  await unbanning
  expect(deleteBan).not.toHaveBeenCalled()

  await state().handleContextAction('user.unban', eve)
  expect(deleteBan).toHaveBeenCalledExactlyOnceWith({ banId: 7 })
  expect(state().eventLog.map(({ text }) => text)).toEqual(['Eve entbannt'])
})

test('one talk lamp changes nothing but the tree', async () => {
  const { state, emit } = await connectToBoth()
  await state().setClientLocalAudio(5, { volume: 150 })
  const before = state()
  const tree = structuredClone(before.tree)
  tree[0]!.children![0]!.children![1]!.flags = ['talking']
  emit('connection.treeChanged', { connectionId: 'tab-2', tree })
  const changed = Object.keys(before).filter(
    (field) => before[field as keyof ClientState] !== state()[field as keyof ClientState],
  )
  expect(changed).toEqual(['tree'])
})

test('what changes while the window reads is not lost', async () => {
  const main = connectServerTabs([one])
  const store = createClientStore()
  const release = main.holdBack('connection.getTree')
  const starting = store.getState().bootstrap()
  await main.invoke('connection.connect', { address: one.address })
  release()
  await starting
  expect(store.getState()).toMatchObject({ activeConnectionId: 'tab-1', connectionState: 'connected' })
  expect(store.getState().tree).toEqual(one.tree)
})

test('a connect that comes to nothing is not reported as one', async () => {
  const main = connectServerTabs([one], { 'connection.connect': () => 'disconnected' })
  const store = createClientStore()
  await store.getState().bootstrap()
  await store.getState().connect({ address: one.address, nickname: 'Ada' })
  expect(store.getState()).toMatchObject({ connectionState: 'disconnected', statusText: 'Nicht verbunden' })
  expect(main.invoke).toHaveBeenCalledWith('connection.connect', { address: one.address, nickname: 'Ada' })
})

test('people find their conversations again when the server is back', async () => {
  const { state, setState } = await connectToBoth()
  await state().openChat('pm-uid-uid-Eve', 'Eve')
  await state().openChat('ch-1', 'Lobby')
  state().openPokeSend({ clientId: 5, nickname: 'Eve' })
  setState('tab-2', 'reconnecting')
  expect(state()).toMatchObject({
    tree: [],
    selectedNodeId: null,
    activeChatChannelId: 'ch-1',
    pokeSendTarget: null,
  })
  setState('tab-2', 'connected')
  expect(state()).toMatchObject({
    selectedNodeId: 'server-root',
    activeChatChannelId: 'ch-1',
    chatTabs: ['server-root', 'pm-uid-uid-Eve', 'ch-1'],
  })
  setState('tab-2', 'error')
  expect(state()).toMatchObject({ chatTabs: [], activeChatChannelId: null, chatMessages: [] })
})

test('after a server that cannot be found, people are where they were', async () => {
  const { state } = await connectToBoth()
  await state().setActiveConnection('tab-1')
  const failing = state().connect({ address: 'nowhere', nickname: 'Ada', newTab: true })
  await expect(failing).rejects.toThrow('Server nicht gefunden')
  await vi.waitFor(() => expect(shown(state())).toEqual(['tab-1', 'One', 'One', 'Welcome to One']))
  expect(state().eventLog).toMatchObject([{ text: 'Server nicht gefunden', level: 'error' }])

  await state().disconnect()
  expect(shown(state())).toEqual(['tab-2', 'Two', 'Two', 'Welcome to Two'])
  await state().disconnectAll()
  expect(state()).toMatchObject({ activeConnectionId: null, tree: [], chatTabs: [], chatByConnection: {} })
})
