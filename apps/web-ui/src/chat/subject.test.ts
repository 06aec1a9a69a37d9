// @vitest-environment jsdom

import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { MOST_CONVERSATION_LINES } from '@brondal/shared/chat/limits.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { client, connectToBoth, line, one, two } from '../testing/two-servers.ts'
import { MOST_OPEN_CHATS } from './open-chats.ts'

beforeEach(() => localStorage.clear())
afterEach(() => vi.unstubAllGlobals())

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

test('the messages of a tab are read once when people come to it, and again when they may have missed some', async () => {
  const { state, invoke, setState, emit } = await connectToBoth()
  const reads = () => invoke.mock.calls.filter(([name]) => name === 'chat.getMessages').length
  const before = reads()
  await state().setActiveConnection('tab-1')
  expect(reads()).toBe(before + 1)
  setState('tab-1', 'reconnecting')
  setState('tab-1', 'connected')
  expect(reads()).toBe(before + 2)

  const [server] = one.tree
  const [lobby] = server!.children!
  const [self, ...others] = lobby!.children!
  const garden = { ...lobby!, id: 'ch-2', children: [{ ...self!, parentId: 'ch-2' }] }
  const tree = [{ ...server!, children: [{ ...lobby!, children: others }, garden] }]
  emit('connection.treeChanged', { connectionId: 'tab-1', tree })
  await state().openChat('ch-1')
  expect(reads()).toBe(before + 3)
  emit('connection.treeChanged', { connectionId: 'tab-1', tree: one.tree })
  expect(reads()).toBe(before + 4)
})

test('whoever comes back to a server that has lost their channel goes on in its own chat', async () => {
  const { state, setState } = await connectToBoth()
  const { tree } = two
  onTestFinished(() => {
    two.tree = tree
  })
  const [server] = tree
  const comeBack = () => {
    setState('tab-2', 'reconnecting')
    setState('tab-2', 'connected')
  }
  await state().openChat('ch-2')
  comeBack()
  expect(state().activeChatChannelId).toBe('ch-2')
  two.tree = [{ ...server!, children: server!.children!.slice(0, 1) }]
  comeBack()
  expect(state().activeChatChannelId).toBe('server-root')

  await state().openChat('ch-2')
  state().keepChatDraft('tab-2 ch-2', 'Dear')
  comeBack()
  expect(state().activeChatChannelId).toBe('ch-2')
})

test('the chat goes with people into another channel, unless they have begun a line', async () => {
  const { state, emit } = await connectToBoth()
  const [server] = two.tree
  const [lobby] = server!.children!
  const [self, ...others] = lobby!.children!
  const enter = (id: string) => {
    const rooms = ['ch-1', 'ch-2'].map((room) => ({
      ...{ ...lobby!, id: room },
      children: [...(room === id ? [{ ...self!, parentId: id }] : []), ...(room === 'ch-1' ? others : [])],
    }))
    emit('connection.treeChanged', { connectionId: 'tab-2', tree: [{ ...server!, children: rooms }] })
  }
  enter('ch-2')
  expect(state().activeChatChannelId).toBe('server-root')
  await state().openChat('ch-2')
  enter('ch-1')
  expect(state().activeChatChannelId).toBe('ch-1')
  state().keepChatDraft('tab-2 ch-1', 'Dear')
  enter('ch-2')
  expect(state().activeChatChannelId).toBe('ch-1')
})

test('a deleted message goes before the eyes of those who read it', async () => {
  const { state, emit } = await connectToBoth()
  const [kept, deleted] = [1, 2].map(() => line({ connectionId: 'tab-2', channelId: 'server-root' }))
  for (const said of [kept!, deleted!]) emit('chat.messageAdded', said)
  emit('chat.messageDeleted', { connectionId: 'tab-2', id: deleted!.id })
  expect(state().chatMessages.at(-1)).toEqual(kept)
})

test('a line that was not sent yet becomes an ordinary one when it is, and only then people hear it', async () => {
  const { state, emit, invoke } = await connectToBoth()
  const sounds = () =>
    invoke.mock.calls.filter(([, payload]) => Object(payload).file === 'message.sent.wav').length
  const sent = line({ connectionId: 'tab-2', channelId: 'server-root', own: true })
  emit('chat.messageAdded', { ...sent, isUnsent: true })
  emit('chat.messageAdded', line({ connectionId: 'tab-2', channelId: 'server-root', system: true }))
  await soon(() => expect(state().chatMessages.at(-2)).toMatchObject({ id: sent.id, isUnsent: true }))
  expect(sounds()).toBe(0)
  emit('chat.messageAdded', sent)
  expect(state().chatMessages.filter(({ id }) => id === sent.id)).toEqual([sent])
  await soon(() => expect(sounds()).toBe(1))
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

  // Who is writing is told until the line is there.
  const eve = { connectionId: 'tab-2', clientId: 5, uniqueId: 'uid-Eve', nickname: 'Eve' }
  emit('connection.privateChatStatusChanged', { ...eve, status: 'composing' })
  expect(state().privateChatStatusByChannel).toMatchObject({ 'pm-uid-uid-Eve': { status: 'composing' } })
  emit('chat.messageAdded', line({ connectionId: 'tab-2', channelId: 'pm-uid-uid-Eve', author: 'Eve' }))
  expect(state().privateChatStatusByChannel).toEqual({})

  // What is said elsewhere meanwhile is marked.
  emit('chat.messageAdded', line({ connectionId: 'tab-2', channelId: 'ch-1', text: 'where is ada?' }))
  emit('chat.messageAdded', line({ connectionId: 'tab-2', channelId: 'ch-99' }))
  expect(state().unreadChatTabs).toEqual(['ch-1'])
  state().closeChat('pm-uid-uid-Eve')
  expect(state().activeChatChannelId).toBe('server-root')
})

test('conversations are called as their people and channels are now', async () => {
  const { state, emit } = await connectToBoth()
  const { channelId } = fromEve
  const labels = () => state().chatByConnection['tab-2']!.chatTabLabels
  const show = (...people: TreeNode[]) => {
    const [server] = two.tree
    const garden = { ...server!.children![0]!, name: 'Garden', children: people }
    emit('connection.treeChanged', { connectionId: 'tab-2', tree: [{ ...server!, children: [garden] }] })
  }
  await state().openChat('ch-1', 'Two Lobby')
  await state().openChat(channelId, 'Eve')
  show({ ...client(5, 'Zoe'), meta: { clid: 5, nickname: 'Zoe', uid: 'uid-Eve' } })
  expect(labels()).toEqual({ 'server-root': 'Two', 'ch-1': 'Garden', [channelId]: 'Zoe' })
  // A notification still knows the name from before.
  await state().writeInChatOf('tab-2', channelId, 'Eve')
  show()
  expect(labels()[channelId]).toBe('Zoe')

  await state().setActiveConnection('tab-1')
  emit('chat.messageAdded', line({ ...fromEve, connectionId: 'tab-2', author: 'Yve' }))
  expect(labels()[channelId]).toBe('Yve')
})

test('people find their conversations again when the server is back', async () => {
  const { state, setState } = await connectToBoth()
  await state().openChat('pm-uid-uid-Eve', 'Eve')
  await state().openChat('ch-1', 'Lobby')
  const eve = { clientId: 5, uniqueId: 'uid-Eve', nickname: 'Eve' }
  state().openDialog('pokeSendTarget', eve)
  state().openDialog('volumeDialogTarget', eve)
  setState('tab-2', 'reconnecting')
  expect(state()).toMatchObject({
    tree: [],
    selectedNodeId: null,
    activeChatChannelId: 'ch-1',
    // What people write to her is not lost, and finds her again.
    pokeSendTarget: eve,
    volumeDialogTarget: null,
  })
  setState('tab-2', 'connected')
  expect(state()).toMatchObject({
    selectedNodeId: 'server-root',
    activeChatChannelId: 'ch-1',
    chatTabs: ['server-root', 'pm-uid-uid-Eve', 'ch-1'],
  })
  setState('tab-2', 'error')
  expect(state()).toMatchObject({
    chatTabs: [],
    activeChatChannelId: null,
    chatMessages: [],
    pokeSendTarget: null,
  })
})

test('of too many conversations those go in which nothing is unread or begun', async () => {
  const { state, emit } = await connectToBoth()
  for (const name of ['read', 'begun', 'open']) await state().openChat(`pm-uid-${name}`, name)
  state().keepChatDraft('tab-2 pm-uid-begun', 'Dear')
  const write = (author: string, connectionId: string) =>
    emit('chat.messageAdded', line({ connectionId, channelId: `pm-uid-${author}`, author, targetMode: 1 }))
  for (let count = 0; count < 2 * MOST_OPEN_CHATS; count++)
    for (const id of ['tab-1', 'tab-2']) write(`stranger ${count}`, id)

  const { chatTabs, chatByConnection, eventLog } = state()
  expect(chatTabs).toHaveLength(MOST_OPEN_CHATS)
  expect(chatTabs.slice(0, 4)).toEqual(['server-root', 'pm-uid-begun', 'pm-uid-open', 'pm-uid-stranger 0'])
  expect(chatByConnection['tab-1']!.chatTabs).toHaveLength(MOST_OPEN_CHATS)
  // Once for each server.
  expect(eventLog.filter(({ text }) => text.startsWith('So viele Gespräche'))).toHaveLength(2)

  // Whom people want to read gets in even so.
  await state().openChat('pm-uid-friend')
  expect(state()).toMatchObject({ activeChatChannelId: 'pm-uid-friend' })
  expect(state().chatTabs).toContain('pm-uid-friend')
})

const fromEve = { channelId: 'pm-uid-uid-Eve', author: 'Eve', targetMode: 1 } as const

test.each([
  { where: 'before their eyes', isTold: false },
  { where: 'above which they have scrolled up', isChatAtEnd: false, isTold: true },
  { where: 'behind another window', hasFocus: false, isTold: true },
  { where: 'on another server', connectionId: 'tab-1', isTold: true },
  { where: 'in another conversation', opened: 'server-root', isTold: true },
])('people are told of a private message $where: $isTold', async (message) => {
  const { isTold, hasFocus = true, isChatAtEnd = true, connectionId = 'tab-2', opened } = message
  const { state, emit } = await connectToBoth()
  const notifications: [string, { body: string }, EventTarget][] = []
  class Notification extends EventTarget {
    static permission = 'granted'
    constructor(title: string, options: { body: string }) {
      super()
      notifications.push([title, options, this])
    }
  }
  vi.stubGlobal('Notification', Notification)
  vi.spyOn(document, 'hasFocus').mockReturnValue(hasFocus)
  await state().openChat(opened ?? fromEve.channelId)
  state().setChatAtEnd(isChatAtEnd)
  emit('chat.messageAdded', line({ ...fromEve, connectionId, text: '[b]psst[/b]' }))
  await soon(() => expect(notifications).toHaveLength(isTold ? 1 : 0))
  if (!isTold) return expect(state().unreadChatTabs).toEqual([])

  const [title, { body }, notification] = notifications[0]!
  expect([title, body]).toEqual(['Eve', 'psst'])
  const chat = connectionId === 'tab-2' ? state() : state().chatByConnection[connectionId]
  expect(chat?.unreadChatTabs).toEqual([fromEve.channelId])
  notification.dispatchEvent(new Event('click'))
  await soon(() => expect(state().writingAsked).toBe(1))
  expect(state()).toMatchObject({
    activeConnectionId: connectionId,
    activeChatChannelId: fromEve.channelId,
    unreadChatTabs: [],
  })
})

test('a conversation does not grow without end', async () => {
  const { state, emit } = await connectToBoth()
  const joins = { connectionId: 'tab-2', channelId: 'server-root', system: true }
  for (let count = 0; count < MOST_CONVERSATION_LINES + 500; count++)
    emit('chat.messageAdded', line({ ...joins, text: String(count) }))
  const { chatMessages } = state()
  expect(chatMessages.length).toBeLessThanOrEqual(MOST_CONVERSATION_LINES + 100)
  expect(chatMessages.at(-1)?.text).toBe(String(MOST_CONVERSATION_LINES + 499))
})

test('a draft stays when its server goes, and when people leave it and come back', async () => {
  const { state, setState } = await connectToBoth()
  const begun = () => Object.entries(state().chatDrafts).map(([place, { text }]) => `${place}: ${text}`)
  state().keepChatDraft('tab-2 ch-1', 'for Two')
  setState('tab-2', 'error')
  await state().setActiveConnection('tab-1')
  state().keepChatDraft('tab-1 ch-1', 'for One')
  expect(begun()).toEqual(['tab-2 ch-1: for Two', 'tab-1 ch-1: for One'])

  await state().disconnect('tab-2')
  await state().disconnect('tab-1')
  await state().connect({ address: one.address, nickname: 'Ada', newTab: true })
  const { activeConnectionId } = state()
  await soon(() => expect(begun()).toContain(`${activeConnectionId} ch-1: for One`))
  expect(begun()).toContain('uid-of-Two ch-1: for Two')
})

test('what was begun on a server waits for that one when its tab goes to another', async () => {
  const { state, emit } = await connectToBoth()
  const begun = () => Object.entries(state().chatDrafts).map(([place, { text }]) => `${place}: ${text}`)
  const onTwo = state().serverInfo!
  const goTo = (serverInfo: typeof onTwo) =>
    emit('connection.serverInfoChanged', { connectionId: 'tab-2', serverInfo })
  state().keepChatDraft('tab-2 ch-1', 'for Two')
  goTo({ ...onTwo, uniqueId: 'uid-of-Three' })
  expect(begun()).toEqual(['uid-of-Two ch-1: for Two'])
  state().keepChatDraft('tab-2 ch-1', 'for Three')
  goTo(onTwo)
  expect(begun().sort()).toEqual(['tab-2 ch-1: for Two', 'uid-of-Three ch-1: for Three'])
})
