// @vitest-environment jsdom
import type { TreeNode } from '@brondal/shared/records/tree-info.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getContact } from '../../contacts/contacts.ts'
import { connectServerTabs } from '../../testing/server-tabs.ts'
import { pendingTextInput, settleTextInput } from '../../text-input/request.ts'
import { createClientStore } from '../client-store.ts'
import { isContextActionOffered } from './table.ts'

const writeText = vi.fn(async () => {})
beforeEach(() => {
  localStorage.clear()
  vi.stubGlobal('navigator', { clipboard: { writeText }, language: 'de' })
})
afterEach(() => {
  vi.unstubAllGlobals()
  window.location.hash = ''
})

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
const nobody: TreeNode = { id: 'offline', type: 'user', name: 'Nobody', parentId: null, flags: ['offline'] }
const channel = (id: string, name: string, children: TreeNode[]): TreeNode => ({
  id,
  type: 'channel',
  name,
  parentId: 'server-root',
  children,
})
const root: TreeNode = { id: 'server-root', type: 'server', name: 'One', parentId: null }
const tree = [{ ...root, children: [channel('ch-1', 'Lobby', [ada]), channel('ch-2', 'Garden', [bob])] }]

async function connectedStore(answers: Record<string, (payload: never) => unknown> = {}) {
  const main = connectServerTabs([{ name: 'One', address: 'one', tree }], answers)
  const store = createClientStore()
  await store.getState().bootstrap()
  await store.getState().connect({ address: 'one', nickname: 'Ada' })
  main.invoke.mockClear()
  return { ...main, state: store.getState }
}

const connectionId = 'tab-1'

test.each([
  { id: 'user.chat', node: bob, becomes: { activeChatChannelId: 'pm-uid-uid-Bob' } },
  {
    id: 'bot.kickChannel',
    node: bob,
    becomes: { kickRequest: { clientId: 5, nickname: 'Bob', reasonId: 4, connectionId } },
  },
  {
    id: 'user.ban',
    node: gone,
    becomes: { banRequest: { uniqueId: 'uid-Eve', nickname: 'Eve', connectionId } },
  },
  { id: 'user.ban', node: nobody, says: 'Ban fehlgeschlagen: Client-ID oder Unique ID unbekannt.' },
  { id: 'user.kickServer', node: nobody, says: 'Kick fehlgeschlagen: Client-ID unbekannt.' },
  { id: 'user.copyUid', node: nobody, says: 'Unique ID kopieren: noch nicht verfügbar' },
  { id: 'user.dance', node: bob, says: 'Client-Aktion: noch nicht verfügbar' },
  { id: 'server.dance', node: root },
  { id: 'server.banList', node: root, becomes: { banListOpen: false } },
  {
    id: 'channel.invite',
    node: tree[0]!.children[1]!,
    says: 'Einladungslink kopiert: bdl2server://one?port=9987&cid=2',
  },
])('$id on $node.name', async ({ id, node, becomes = {}, says }) => {
  const { state } = await connectedStore()
  await state().handleContextAction(id, node)
  expect(state()).toMatchObject(becomes)
  expect(state().eventLog.map(({ text }) => text)).toEqual(says ? [says] : [])
})

test.each([
  { id: 'user.moveOwnChannel', request: 'connection.moveClient', sent: { clientId: 5, channelId: 'ch-1' } },
  { id: 'user.moveTo.ch-1', request: 'connection.moveClient', sent: { clientId: 5, channelId: 'ch-1' } },
  { id: 'user.talkPowerGrant', request: 'connection.setClientTalker', sent: { clientId: 5, enabled: true } },
])('$id asks the main process', async ({ id, request, sent }) => {
  const { state, invoke } = await connectedStore()
  await state().handleContextAction(id, bob)
  expect(invoke).toHaveBeenCalledExactlyOnceWith(request, sent)
})

test('a description is written for the person whose menu it was, and only when it changed', async () => {
  const edit = vi.fn()
  const { state, served } = await connectedStore({
    'connection.getUserInfo': () => ({ description: 'old' }),
    'connection.editClientDescription': edit,
  })
  served.push('connection.editClientDescription')
  async function answer(text: string, meanwhile = async () => {}) {
    const editing = state().handleContextAction('user.description', bob)
    await vi.waitFor(() => expect(pendingTextInput()?.request.initialValue).toBe('old'))
    const { id } = pendingTextInput()!
    await meanwhile()
    settleTextInput(id, text)
    await editing
  }
  await answer('old')
  await answer('new', () => state().connect({ address: 'one', nickname: 'Ada', newTab: true }))
  expect(edit).not.toHaveBeenCalled()
  await answer('')
  expect(edit).toHaveBeenCalledExactlyOnceWith({ clientId: 5, description: '' })
})

test('somebody who is blocked is neither heard nor read', async () => {
  const { state, emit } = await connectedStore()
  await state().handleContextAction('user.block', bob)
  expect([getContact('uid-Bob')?.status, state().clientAudio[5]?.muted]).toEqual(['blocked', true])
  const line = { id: 'm', timestamp: 1, author: 'Bob', text: 'hey', targetMode: 1, connectionId } as const
  emit('chat.messageAdded', { ...line, channelId: 'pm-5' })
  const poke = { invokerId: 5, invokerName: 'Bob', message: 'hey', serverName: 'One', timestamp: 1 }
  emit('connection.pokeReceived', { ...poke, connectionId })
  expect(state()).toMatchObject({ chatTabs: ['server-root'], receivedPokes: [] })

  await state().handleContextAction('user.block', bob)
  emit('connection.pokeReceived', { ...poke, connectionId })
  await vi.waitFor(() => expect(state().receivedPokes).toHaveLength(1))
  expect(state().clientAudio[5]?.muted).toBe(false)
})

test('the popped-out tree lets the main window show what it cannot', async () => {
  const { state, invoke } = await connectedStore()
  window.location.hash = '#channel-tree'
  const popout = createClientStore()
  await popout.getState().bootstrap()
  await popout.getState().handleContextAction('user.kickServer', bob)
  await popout.getState().selectNode('ch-2', 'channel')
  await popout.getState().handleContextAction('user.copyUid', nobody)
  const text = 'Unique ID kopieren: noch nicht verfügbar'
  expect(popout.getState()).toMatchObject({ kickRequest: null, selectedNodeId: 'ch-2', uiToast: text })
  window.location.hash = ''
  await vi.waitFor(() =>
    expect(state()).toMatchObject({
      kickRequest: { clientId: 5 },
      activeChatChannelId: 'ch-2',
      eventLog: [{ text }],
    }),
  )
  expect(invoke).toHaveBeenCalledWith('app.showMainWindow', undefined)
})

test('menus offer what exists', () => {
  const { served } = connectServerTabs([])
  const ids = ['user.chat', 'bot.moveTo.ch-3', 'user.serverGroup.toggle.7', 'server.banList', 'user.dance']
  const offered = () => ids.map(isContextActionOffered)
  expect(offered()).toEqual([true, true, false, false, false])
  served.push('permissions.addGroupClient', 'connection.listBans')
  expect(offered()).toEqual([true, true, true, true, false])
})
