// @vitest-environment jsdom

import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pendingConfirmation, settleConfirmation } from '../dialogs/confirm.ts'
import { createClientStore } from '../store/client-store.ts'
import { connectServerTabs, type TestAnswers } from '../testing/server-tabs.ts'
import { connectToBoth } from '../testing/two-servers.ts'
import { pendingTextInput, settleTextInput } from '../text-input/request.ts'
import { isContextActionOffered } from './actions/table.ts'

const writeText = vi.fn(async () => {})
beforeEach(() => {
  localStorage.clear()
  // The stub replaces the whole navigator, so these tests see only a clipboard and a language. The
  // language is German because the expected log texts below are German.
  vi.stubGlobal('navigator', { clipboard: { writeText }, language: 'de' })
})
afterEach(() => vi.unstubAllGlobals())

/**
 * The displayed name carries a prefix that the nickname lacks, so an expectation of plain "Bob"
 * also shows that the nickname was used. The unique id follows from the nickname, so client(5,
 * 'Bob') and client(5, 'Eve') share a client id but are different people. `more` is spread last
 * and can override any default.
 */
const client = (clid: number, nickname: string, more: Partial<TreeNode> = {}): TreeNode => ({
  id: `u-${clid}`,
  type: 'user',
  name: `[Admin] ${nickname}`,
  parentId: 'ch-2',
  meta: { clid, nickname, uid: `uid-${nickname}` },
  ...more,
})
const ada = client(1, 'Ada', { parentId: 'ch-1', flags: ['self'] })
const bob = client(5, 'Bob')
const gone = client(5, 'Eve', { flags: ['offline'] })
/**
 * Without `meta` there is neither a client id nor a unique id to act on, which leads to the
 * failure messages in the first table.
 */
const nobody: TreeNode = { id: 'offline', type: 'user', name: 'Nobody', parentId: null, flags: ['offline'] }
const channel = (id: string, name: string, children: TreeNode[]): TreeNode => ({
  id,
  type: 'channel',
  name,
  parentId: 'server-root',
  children,
})
const root: TreeNode = { id: 'server-root', type: 'server', name: 'One', parentId: null }
/**
 * Ada, the own client, sits in ch-1 and Bob in ch-2, so moving Bob to the own channel has to send
 * ch-1.
 */
const tree = [{ ...root, children: [channel('ch-1', 'Lobby', [ada]), channel('ch-2', 'Garden', [bob])] }]

async function connectedStore(answers: TestAnswers = {}) {
  const main = connectServerTabs([{ name: 'One', address: 'one', tree }], answers)
  const store = createClientStore()
  await store.getState().bootstrap()
  await store.getState().connect({ address: 'one', nickname: 'Ada' })
  // Forgets the requests made by bootstrapping and connecting, so that later counts cover only
  // what the context action sends.
  main.invoke.mockClear()
  return { ...main, state: store.getState }
}

// `becomes` is the part of the state that the action must leave behind, and `says` the single line
// it may log. A row without `says` demands an empty log: an unknown user action is reported, while
// an unknown server action stays silent.
test.each([
  { id: 'user.chat', node: bob, becomes: { activeChatChannelId: 'pm-uid-uid-Bob' } },
  {
    id: 'bot.kickChannel',
    node: bob,
    becomes: { kickRequest: { clientId: 5, nickname: 'Bob', reasonId: 4 } },
  },
  { id: 'user.ban', node: gone, becomes: { banRequest: { uniqueId: 'uid-Eve', nickname: 'Eve' } } },
  { id: 'user.ban', node: nobody, says: 'Ban fehlgeschlagen: Client-ID oder Unique ID unbekannt.' },
  { id: 'user.kickServer', node: nobody, says: 'Kick fehlgeschlagen: Client-ID unbekannt.' },
  { id: 'user.copyUid', node: nobody, says: 'Unique ID kopieren: noch nicht verfügbar' },
  { id: 'user.dance', node: bob, says: 'Client-Aktion: noch nicht verfügbar' },
  { id: 'server.dance', node: root },
  // Nobody serves it here.
  { id: 'server.banList', node: root },
  {
    id: 'channel.invite',
    node: tree[0]!.children[1]!,
    becomes: { inviteFriendOpen: { connectionId: 'tab-1', channelId: 'ch-2' } },
  },
])('$id on $node.name', async ({ id, node, becomes = {}, says }) => {
  const { state } = await connectedStore()
  await state().handleContextAction(id, node)
  expect(state()).toMatchObject(becomes)
  expect(state().eventLog.map(({ text }) => text)).toEqual(says ? [says] : [])
})

// The last part of an id can be its argument: `user.moveTo.ch-1` sends channelId "ch-1". Each row
// must lead to exactly one request, addressed to the tab that was shown.
test.each([
  { id: 'user.moveOwnChannel', request: 'connection.moveClient', sent: { clientId: 5, channelId: 'ch-1' } },
  { id: 'user.moveTo.ch-1', request: 'connection.moveClient', sent: { clientId: 5, channelId: 'ch-1' } },
  { id: 'user.talkPowerGrant', request: 'connection.setClientTalker', sent: { clientId: 5, enabled: true } },
])('$id asks the main process', async ({ id, request, sent }) => {
  const { state, invoke } = await connectedStore()
  await state().handleContextAction(id, bob)
  expect(invoke).toHaveBeenCalledExactlyOnceWith(request, sent, 'tab-1')
})

/**
 * This node looks online, but client id 5 belongs to Bob in the tree. It stands for a menu opened
 * before Eve left and her id was given away.
 */
const eve = client(5, 'Eve')
// A move needs a live client, so it is refused with a message. A ban can still go by unique id and
// then carries no client id, lest it hit Bob. In the last row Bob's menu still has client id 9,
// and the ban must pick up his present id 5.
test.each([
  { who: 'has left', node: eve, id: 'user.moveTo.ch-1', says: ['Client „Eve“ ist nicht mehr verbunden.'] },
  { who: 'has left', node: eve, id: 'user.ban', banned: { clientId: undefined, uniqueId: 'uid-Eve' } },
  {
    who: 'has come back',
    node: client(9, 'Bob'),
    id: 'user.ban',
    banned: { clientId: 5, uniqueId: 'uid-Bob' },
  },
])('$id of a menu is never for the next one with the client id of somebody who $who', async (row) => {
  const { state, invoke } = await connectedStore()
  await state().handleContextAction(row.id, row.node)
  expect(invoke).not.toHaveBeenCalledWith('connection.moveClient', expect.anything(), expect.anything())
  expect(state().eventLog.map(({ text }) => text)).toEqual(row.says ?? [])
  // Both sides turn into undefined when no ban is expected, whether the state holds null or
  // nothing at all.
  expect(state().banRequest ?? undefined).toEqual(row.banned && expect.objectContaining(row.banned))
})

test('a description is written for the person whose menu it was, and only when it changed', async () => {
  const edit = vi.fn()
  const { state, served } = await connectedStore({
    'connection.getUserInfo': () => ({ description: 'old' }),
    'connection.editClientDescription': edit,
  })
  served.push('connection.editClientDescription')
  // The action stays pending until its text input is settled, so it is started without awaiting
  // it, answered by the id of the request, and awaited last. `meanwhile` runs while the question
  // is open.
  async function answer(text: string, meanwhile = async () => {}) {
    const editing = state().handleContextAction('user.description', bob)
    await soon(() => expect(pendingTextInput()?.asked.initialValue).toBe('old'))
    const { id } = pendingTextInput()!
    await meanwhile()
    settleTextInput(id, text)
    await editing
  }
  await answer('old')
  // On another server, somebody else has the same id.
  for (const newTab of [true, false])
    await answer('new', () => state().connect({ address: 'one', nickname: 'Ada', newTab }))
  expect(edit).not.toHaveBeenCalled()
  // An empty text differs from "old" and counts as an answer, so it is sent. The shown tab is
  // tab-2 by now, because of the connection opened in a new tab above.
  await answer('')
  expect(edit).toHaveBeenCalledExactlyOnceWith({ clientId: 5, description: '' }, 'tab-2')
})

test.each([
  { id: 'user.serverGroup.toggle.6', asks: 'Gärtner', request: 'permissions.removeGroupClient' },
  { id: 'user.channelGroup.set.6', asks: 'Gärtner', request: 'connection.setClientChannelGroup' },
])('$id asks before one takes an own group away', async ({ id, asks, request }) => {
  const take = vi.fn()
  const { state, served } = await connectedStore({
    'permissions.resolveClientDatabaseId': () => ({ clientDatabaseId: 12 }),
    'permissions.listGroupClients': () => [{ clientDatabaseId: 12 }],
    'permissions.listGroups': () => [{ id: 6, name: 'Gärtner' }],
    [request]: take,
  })
  // The toggle is offered on account of `permissions.addGroupClient`, even though here it ends in
  // a removal: database id 12 is already listed in the group.
  served.push('permissions.addGroupClient', 'connection.setClientChannelGroup')
  // The refusal comes first. The check inside the second round then also proves that it sent
  // nothing, and one call in total remains for the consent.
  for (const isMeant of [false, true]) {
    const acting = state().handleContextAction(id, ada)
    await soon(() => expect(pendingConfirmation()?.asked.question).toContain(asks))
    expect(take).not.toHaveBeenCalled()
    settleConfirmation(pendingConfirmation()!.id, isMeant)
    await acting
  }
  expect(take).toHaveBeenCalledOnce()
  // Bob isn't the own client, so no question may come up. If one did, nobody would settle it and
  // this await would not finish.
  await state().handleContextAction(id, bob)
  expect(take).toHaveBeenCalledTimes(2)
})

test('an action that waits for an answer goes on where it began', async () => {
  const deleteBan = vi.fn()
  const { state, served, holdBack } = await connectToBoth({
    'connection.listBans': (_, tab) => (tab === 'tab-2' ? [{ banId: 7, uid: 'uid-Eve' }] : []),
    'connection.deleteBan': deleteBan,
  })
  // `connection.deleteBan` isn't among the served requests yet, so the action must do nothing.
  await state().handleContextAction('user.unban', eve)
  expect(deleteBan).not.toHaveBeenCalled()

  served.push('connection.deleteBan')
  // Holding back the list of bans keeps the action waiting while the shown tab changes. Ban 7 is
  // listed for tab-2 alone, and its deletion has to go there although tab-1 is shown by then.
  const release = holdBack('connection.listBans')
  const unbanning = state().handleContextAction('user.unban', eve)
  await state().setActiveConnection('tab-1')
  release()
  await unbanning
  expect(deleteBan).toHaveBeenCalledExactlyOnceWith({ banId: 7 }, 'tab-2')
  expect(state().eventLog.map(({ text }) => text)).toEqual(['Eve entbannt'])
})

test('menus offer what has both its request and its dialog', () => {
  const { served } = connectServerTabs([])
  const dialogs = ['kickRequest']
  const isDialogOffered = (field: string) => dialogs.includes(field)
  // The order matters: each step below makes one more entry available, so the expected result is a
  // longer slice from the start. The last id belongs to no known action and is never offered.
  const ids = [
    'bot.moveTo.ch-3',
    'user.kickServer',
    'user.serverGroup.toggle.7',
    'server.banList',
    'user.dance',
  ]
  const offered = () => ids.filter((id) => isContextActionOffered(id, { isDialogOffered }))
  expect(offered()).toEqual(ids.slice(0, 2))
  // Two requests are added but only one more entry appears, since the ban list still lacks its
  // dialog.
  served.push('permissions.addGroupClient', 'connection.listBans')
  expect(offered()).toEqual(ids.slice(0, 3))
  dialogs.push('banListOpen')
  expect(offered()).toEqual(ids.slice(0, 4))
})
