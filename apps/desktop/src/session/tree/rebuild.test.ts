import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { changeVisualState } from '../clients/visual-state.ts'
import type { ClientEntry } from '../model/model.ts'
import { createTestClient, createTestSession } from '../testing.ts'
import { rebuildTree, scheduleTalkingTreeRebuild } from './rebuild.ts'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/** Ada, who is us, and Bob share a channel. Eve stands in the one below. */
function openSession() {
  const session = createTestSession()
  const { model, hear } = session
  Object.assign(model, { client: createTestClient({ id: 1 }), connectedAddress: 'home', ownChannelId: 1n })
  const enter = (clid: number, client_nickname: string, row: NotifyRow = {}) =>
    hear('notifycliententerview', { clid: String(clid), ctid: '1', client_nickname, ...row })
  hear(
    'channellist',
    { cid: '1', cpid: '0', channel_order: '0', channel_name: 'Channel 1' },
    { cid: '2', cpid: '1', channel_order: '0', channel_name: 'Channel 2' },
    { cid: '3', cpid: '0', channel_order: '1', channel_name: 'Channel 3' },
  )
  enter(1, 'Ada')
  enter(2, 'Bob')
  enter(3, 'Eve', { ctid: '2' })
  hear('channellistfinished')
  function talk(clientId: number, talking: boolean) {
    changeVisualState(model, clientId, { talking })
    scheduleTalkingTreeRebuild(session, clientId)
  }
  return { session, model, hear, enter, talk, trees: () => session.sent('connection.treeChanged') }
}

const all = (nodes: TreeNode[]): TreeNode[] => nodes.flatMap((node) => [node, ...all(node.children ?? [])])
const names = (tree: TreeNode[] = []) => all(tree).map(({ name }) => name)
const talking = (tree: TreeNode[] = []) =>
  all(tree).flatMap(({ name, flags }) => (flags?.includes('talking') ? [name] : []))
const changedIds = (before: TreeNode[], after: TreeNode[]) => {
  const known = new Set(all(before))
  return all(after).flatMap((node) => (known.has(node) ? [] : [node.id]))
}

test('what happens within a moment makes one tree', () => {
  const { model, trees, enter } = openSession()
  enter(4, 'Query', { client_type: '1' })
  vi.advanceTimersByTime(49)
  enter(5, 'Dan')
  expect(trees()).toHaveLength(1)
  vi.advanceTimersByTime(1)
  expect(trees().slice(1).map(names)).toEqual([
    ['home', 'Channel 1', 'Ada', 'Bob', 'Dan', 'Channel 2', 'Eve', 'Channel 3'],
  ])
  vi.advanceTimersByTime(1_000)
  expect(trees()).toHaveLength(2)
  expect(model.tree).toBe(trees()[1])
})

test('what did not change stays the same, and alone it is no news', () => {
  const { model, hear, trees, enter, talk } = openSession()
  // Servers show people again who never left.
  enter(2, 'Bob')
  vi.advanceTimersByTime(50)
  expect(trees()).toHaveLength(1)

  enter(2, 'Bobby')
  vi.advanceTimersByTime(50)
  expect(changedIds(trees()[0]!, trees()[1]!)).toEqual(['server-root', 'ch-1', 'u-2'])
  hear('notifyservergrouplist', { sgid: '6', name: 'Admin', namemode: '1' })
  hear('notifyclientupdated', { clid: '3', client_servergroups: '6' })
  vi.advanceTimersByTime(50)
  expect(changedIds(trees()[1]!, trees()[2]!)).toEqual(['server-root', 'ch-1', 'ch-2', 'u-3'])

  enter(2, 'Bob')
  talk(2, true)
  model.connection.abort()
  expect(vi.getTimerCount()).toBe(0)
})

test('lamps that change together make one tree, the same as if all was drawn anew', () => {
  const { session, hear, trees, talk } = openSession()
  talk(1, true)
  vi.advanceTimersByTime(150)
  talk(2, true)
  talk(3, true)
  vi.advanceTimersByTime(50)
  expect(trees().map(talking)).toEqual([[], ['Ada', 'Bob']])
  expect(changedIds(trees()[0]!, trees()[1]!)).toEqual(['server-root', 'ch-1', 'u-1', 'u-2'])
  rebuildTree(session)
  expect(trees()).toHaveLength(2)

  // Who moves has their row elsewhere, until the tree is built again.
  talk(2, false)
  hear('notifyclientmoved', { clid: '2', ctid: '3' })
  vi.advanceTimersByTime(200)
  expect(trees().slice(2).map(talking)).toEqual([['Ada']])
  expect(names(trees()[2])).toEqual(['home', 'Channel 1', 'Ada', 'Channel 2', 'Eve', 'Channel 3', 'Bob'])
})

test('channels in channels without end are all there, and their people are seen talking', () => {
  const { hear, trees, talk } = openSession()
  const chain = Array.from({ length: 20_000 }, (_, at) => at + 10)
  for (const id of chain) {
    const place = { cid: String(id), cpid: String(id === 10 ? 1 : id - 1) }
    const row = { channel_name: `Level ${id}`, channel_flag_maxfamilyclients_inherited: '1' }
    hear('notifychannelcreated', { ...place, ...row })
  }
  hear('notifyclientmoved', { clid: '1', ctid: String(chain.at(-1)) })
  vi.advanceTimersByTime(50)
  const channels = all(trees()[1]!).filter(({ name }) => name.startsWith('Level'))
  expect(channels.map(({ id }) => id)).toEqual(chain.map((id) => `ch-${id}`))
  expect(() => JSON.stringify(trees()[1])).not.toThrow()

  talk(1, true)
  vi.runAllTimers()
  expect(talking(trees().at(-1))).toEqual(['Ada'])
})

test.each<{ client: Partial<ClientEntry>; row: NotifyRow; flags: string[] }>([
  { client: { type: 4 }, row: { player_state: '2' }, flags: ['can-talk', 'talking'] },
  { client: { type: 4 }, row: { player_state: '3' }, flags: ['can-talk'] },
  { client: { away: true }, row: { client_away: '0' }, flags: ['can-talk'] },
  { client: {}, row: { client_is_channel_commander: '1' }, flags: ['can-talk', 'channel-commander'] },
])('the properties $row of a client decide over its entry', ({ client, row, flags }) => {
  const { session, model, trees } = openSession()
  model.clientMap.set(2, { ...model.clientMap.get(2)!, ...client })
  model.clientProperties.set(2, row)
  rebuildTree(session)
  expect(all(trees().at(-1)!).find(({ id }) => id === 'u-2')?.flags).toEqual(flags)
})
