// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { connectToBoth, line } from '../testing/two-servers.ts'

beforeEach(() => localStorage.clear())

test('what happens on another tab waits there until people come to it', async () => {
  const { state, emit } = await connectToBoth()
  const before = state()
  emit('connection.treeChanged', { connectionId: 'tab-1', tree: [] })
  emit('connection.stateChanged', { connectionId: 'tab-1', state: 'reconnecting' })
  emit('chat.messageAdded', line({ connectionId: 'tab-1', channelId: 'pm-uid-uid-Bob', targetMode: 1 }))
  emit('chat.messageAdded', line({ connectionId: 'tab-1', channelId: 'server-root', system: true }))
  expect(state()).toEqual({ ...before, chatByConnection: expect.anything() })

  await state().setActiveConnection('tab-1')
  expect(state()).toMatchObject({
    activeChatChannelId: 'server-root',
    unreadChatTabs: ['pm-uid-uid-Bob'],
    chatTabLabels: { 'pm-uid-uid-Bob': 'Bob' },
  })
  await state().setActiveConnection('tab-2')
  expect(state().chatTabs).not.toContain('pm-uid-uid-Bob')
})

test('the messages of a tab are read once when people come to it, and again after a reconnect', async () => {
  const { state, invoke, setState } = await connectToBoth()
  const reads = () => invoke.mock.calls.filter(([name]) => name === 'chat.getMessages').length
  const before = reads()
  await state().setActiveConnection('tab-1')
  expect(reads()).toBe(before + 1)
  setState('tab-1', 'reconnecting')
  setState('tab-1', 'connected')
  expect(reads()).toBe(before + 2)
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

test('people find their conversations again when the server is back', async () => {
  const { state, setState } = await connectToBoth()
  await state().openChat('pm-uid-uid-Eve', 'Eve')
  await state().openChat('ch-1', 'Lobby')
  state().openDialog('kickRequest', { clientId: 5, nickname: 'Eve', reasonId: 5 })
  setState('tab-2', 'reconnecting')
  expect(state()).toMatchObject({
    tree: [],
    selectedNodeId: null,
    activeChatChannelId: 'ch-1',
    kickRequest: null,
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
