// @vitest-environment jsdom

import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { createClientStore } from '../store/client-store.ts'
import { connectServerTabs } from '../testing/server-tabs.ts'
import { optimisticUserInfo } from './placeholders.ts'

// One test stores a chat setting. Left in localStorage, it would decide which chat opens in the
// tests after it.
beforeEach(() => localStorage.clear())

/**
 * `parentId` is null on every node, so only the nesting tells which channel somebody is in.
 * `children` is left out entirely when not given.
 */
const node = (id: string, type: TreeNode['type'], name: string, children?: TreeNode[]): TreeNode => ({
  id,
  type,
  name,
  parentId: null,
  meta: { nickname: name },
  ...(children && { children }),
})
/**
 * Radio Bot is listed as a plain user on purpose: the music bot test needs a bot that the tree
 * does not give away.
 */
const tree = [
  node('server-root', 'server', 'One', [
    node('ch-1', 'channel', 'Lobby', [node('u-5', 'user', 'Bob'), node('u-6', 'user', 'Radio Bot')]),
    node('ch-2', 'channel', 'Garden'),
  ]),
]

/**
 * Connects a store to a faked main process, whose `answers` are keyed by the name of the call.
 * `state` is the getter itself, so each `state()` reads the newest values, not those from the time
 * of connecting.
 */
async function connectedStore(answers: Record<string, (id: never) => unknown>) {
  const main = connectServerTabs([{ name: 'One', address: 'one', tree }], answers)
  const store = createClientStore()
  await store.getState().bootstrap()
  await store.getState().connect({ address: 'one', nickname: 'Ada' })
  return { ...main, state: store.getState }
}

/**
 * The name differs from the one in the tree, so a test can tell an answer ("details of ch-1") from
 * the placeholder ("Lobby").
 */
const infoOf = (id: string) => ({ id, name: `details of ${id}` })

test('people select faster than the server answers', async () => {
  const { state, holdBack } = await connectedStore({
    'connection.getChannelInfo': infoOf,
    'connection.refreshChannelInfo': infoOf,
  })
  // Both selections are made while this answer is held back, so neither can finish before the
  // other has begun.
  const release = holdBack('connection.getChannelInfo')
  const first = state().selectNode('ch-1', 'channel')
  // This is the placeholder: the two users below Lobby are counted from the tree, and the codec is
  // not known yet.
  expect(state().channelInfo).toMatchObject({ name: 'Lobby', currentClients: 2, codec: '…' })
  const second = state().selectNode('ch-2', 'channel')
  release()
  await Promise.all([first, second])
  // Both answers have arrived by now. The one for ch-1 must change neither the details nor the
  // chat, so no tab for ch-1 may turn up either.
  expect(state()).toMatchObject({
    channelInfo: infoOf('ch-2'),
    ...{
      activeChatChannelId: 'ch-2',
      chatTabs: ['server-root', 'ch-2'],
      chatTabLabels: { 'ch-2': 'Garden' },
    },
  })
})

test('the chat follows people into their channel only when it should', async () => {
  const { state } = await connectedStore({ 'connection.getUserInfo': infoOf })
  // With the setting at "false" the details change but the chat stays with the server. Once it is
  // cleared, the same click leads to ch-1, so following is the default.
  localStorage.setItem('brondal.settings.chat.switchClient', 'false')
  await state().selectNode('u-5', 'user')
  expect(state()).toMatchObject({ userInfo: infoOf('u-5'), activeChatChannelId: 'server-root' })
  localStorage.clear()
  await state().selectNode('u-5', 'user')
  expect(state().activeChatChannelId).toBe('ch-1')
})

test('a click on somebody leaves the private chat with them open', async () => {
  const { state } = await connectedStore({ 'connection.getUserInfo': infoOf })
  // The chat pm-5 belongs to u-5 and stays open. The chat pm-6 is with somebody else, so a click
  // on u-5 replaces it with the channel of u-5.
  for (const [chat, shown] of [
    ['pm-5', 'pm-5'],
    ['pm-6', 'ch-1'],
  ] as const) {
    await state().openChat(chat)
    await state().selectNode('u-5', 'user')
    expect(state().activeChatChannelId).toBe(shown)
  }
})

test('whoever writes right after a click on somebody goes on in the same chat', async () => {
  const { state } = await connectedStore({ 'connection.getUserInfo': infoOf })
  // Not awaited yet: the text field has to gain focus while the selection is still under way.
  const selected = state().selectNode('u-5', 'user')
  const field = document.body.appendChild(document.createElement('textarea'))
  field.value = 'To ev'
  field.focus()
  await selected
  // Removed before the expectation, so that a failure leaves no focused field behind for the tests
  // that follow.
  field.remove()
  expect(state().activeChatChannelId).toBe('server-root')
})

test('a double click on somebody leaves the chat of their channel unread', async () => {
  const { state, emit } = await connectedStore({ 'connection.getUserInfo': infoOf })
  const line = { id: 'm1', channelId: 'ch-1', connectionId: 'tab-1', timestamp: 1, author: 'Bob', text: 'hi' }
  // The message comes in while the server chat is open, which makes ch-1 unread before anybody is
  // clicked.
  emit('chat.messageAdded', line)
  const selecting = state().selectNode('u-5', 'user')
  // Waits until the details are there but not until the selection ends, as the second click of a
  // double click falls in between.
  await soon(() => expect(state().userInfo).toEqual(infoOf('u-5')))
  await state().writeInChat('pm-uid-bob', 'Bob')
  await selecting
  // Had the selection still moved the chat to ch-1, even briefly, its mark as unread could be
  // gone.
  expect(state()).toMatchObject({ activeChatChannelId: 'pm-uid-bob', unreadChatTabs: ['ch-1'] })
})

test.each([
  { who: 'somebody who leaves', id: 'u-5', type: 'user' },
  { who: 'a deleted channel', id: 'ch-2', type: 'channel' },
] as const)('$who takes the details along, and not the chat that people write in', async ({ id, type }) => {
  const { state, emit } = await connectedStore({
    'connection.getUserInfo': infoOf,
    'connection.getChannelInfo': infoOf,
  })
  await state().selectNode(id, type)
  await state().openChat('pm-uid-bob', 'Bob')
  // The new tree has neither u-5 nor ch-2, so it serves both cases: each loses the node it has
  // selected.
  emit('connection.treeChanged', {
    connectionId: 'tab-1',
    tree: [node('server-root', 'server', 'One', [node('ch-1', 'channel', 'Lobby')])],
  })
  expect(state()).toMatchObject({
    selectedNodeId: 'server-root',
    userInfo: null,
    channelInfo: null,
    activeChatChannelId: 'pm-uid-bob',
  })
})

test('a music bot is known by what the server says, whatever it is listed as', async () => {
  // Only u-6 is a bot here. For others the answer is null, which leaves them ordinary users.
  const isBot = vi.fn((id: string) => (id === 'u-6' ? { ...infoOf(id), botDatabaseId: 3 } : null))
  const { state, served } = await connectedStore({
    'connection.getBotInfo': () => null,
    'connection.loadBotInfo': isBot,
    'connection.getUserInfo': infoOf,
  })
  // As long as `connection.getBotInfo` is not among the served calls, nobody is asked whether u-6
  // is a bot.
  await state().selectNode('u-6', 'user')
  expect(isBot).not.toHaveBeenCalled()

  served.push('connection.getBotInfo')
  await state().selectNode('u-6', 'user')
  await soon(() => expect(state()).toMatchObject({ botInfo: { botDatabaseId: 3 }, userInfo: null }))
  // Reloading goes back to the server and drops the bot's details, so the next selection starts
  // without them.
  await state().reloadActiveConnectionUi()
  expect(state()).toMatchObject({ selectedNodeId: 'server-root', botInfo: null })
  await state().selectNode('u-5', 'user')
  await soon(() => expect(state()).toMatchObject({ botInfo: null, userInfo: infoOf('u-5') }))
  // The one call was for u-6. Selecting u-5 afterwards must not add another.
  expect(isBot).toHaveBeenCalledOnce()
})

test('several people are selected, but never a channel', async () => {
  const { state } = await connectedStore({})
  state().toggleNodeSelection('u-5')
  state().toggleNodeSelection('ch-1')
  // The channel ch-2 is dropped and u-5 is already selected, so only u-6 is new.
  state().addNodesToSelection(['ch-2', 'u-6', 'u-5'])
  expect(state().selectedNodeIds).toEqual(['u-5', 'u-6'])
  state().toggleNodeSelection('u-5')
  // A second toggle takes u-5 out of the list, yet it stays the node that was clicked last.
  expect([state().selectedNodeIds, state().selectedNodeId]).toEqual([['u-6'], 'u-5'])
})

test('whoever leaves takes only their own mark along', async () => {
  const { state, emit } = await connectedStore({})
  const show = (...people: TreeNode[]) =>
    emit('connection.treeChanged', {
      connectionId: 'tab-1',
      tree: [node('server-root', 'server', 'One', [node('ch-1', 'channel', 'Lobby', people)])],
    })
  const [ada, bob, eve] = [node('u-1', 'user', 'Ada'), node('u-5', 'user', 'Bob'), node('u-7', 'user', 'Eve')]
  show(ada, bob, eve)
  // The last one added, u-7, becomes `selectedNodeId`. That is the one who leaves next.
  state().addNodesToSelection(['u-1', 'u-5', 'u-7'])
  show(ada, bob)
  // Ada is among the selected, so a move takes all who are left: u-1 and u-5 become the numbers 1
  // and 5.
  expect(state().resolveMoveClientIds(ada)).toEqual([1, 5])
  expect(state()).toMatchObject({ selectedNodeId: 'u-5', selectedNodeIds: ['u-1', 'u-5'] })
  // With nobody left to fall back on, the server is selected.
  show()
  expect(state()).toMatchObject({ selectedNodeId: 'server-root', selectedNodeIds: [] })
})

test('the details from before stay true while several people are selected', async () => {
  const { state, emit } = await connectedStore({ 'connection.getUserInfo': infoOf })
  await state().selectNode('u-5', 'user')
  // From here on `selectedNodeId` is u-6 while the details are still those of u-5. An update for
  // u-5 must get through all the same.
  state().toggleNodeSelection('u-6')
  const moved = optimisticUserInfo(node('u-5', 'user', 'Bob'), tree)
  emit('connection.userInfoChanged', { connectionId: 'tab-1', userInfo: moved })
  expect(state().userInfo).toEqual(moved)
})
