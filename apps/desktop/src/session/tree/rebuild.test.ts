import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { newClientEntry } from '../clients/entry.ts'
import { createClientTypes } from '../clients/types.ts'
import { changeVisualState } from '../lamps/visual-state.ts'
import type { ClientEntry } from '../model.ts'
import { createTestCore } from '../testing.ts'
import { createTreeRebuild } from './rebuild.ts'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/** Ada, who is us, and Bob share a channel. Eve stands in the one below. */
function openSession() {
  const core = createTestCore({ ownClientId: () => 1 })
  const { model, service } = core
  const { reset, ...operations } = createTreeRebuild(core)
  Object.assign(service, operations, createClientTypes(core))
  for (const [id, parentID] of [
    [1n, 0n],
    [2n, 1n],
    [3n, 0n],
  ] as const) {
    const properties = { password: false, description: '', neededTalkPower: 0, iconId: 0, raw: {} }
    model.channelMap.set(id, { id, parentID, order: 0n, name: `Channel ${id}`, ...properties })
  }
  const enter = (id: number, nickname: string, changes: Partial<ClientEntry> = {}) =>
    model.clientMap.set(id, { ...newClientEntry(id), nickname, channelID: 1n, ...changes })
  enter(1, 'Ada')
  enter(2, 'Bob')
  enter(3, 'Eve', { channelID: 2n })
  Object.assign(model, { connectedAddress: 'home', ownChannelId: 1n, channelsInitialized: true })
  const trees = () => core.sent('connection.treeChanged')
  return { ...core, enter, trees, reset: reset!, talk: talkIn(core) }
}

const talkIn =
  ({ model, service }: ReturnType<typeof createTestCore>) =>
  (clientId: number, talking: boolean) => {
    changeVisualState(model, clientId, { talking })
    service.scheduleTalkingTreeRebuild(clientId)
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
  const { model, service, trees, enter } = openSession()
  model.channelsInitialized = false
  service.requestTreeRebuild()
  vi.advanceTimersByTime(1_000)
  expect(trees()).toEqual([])

  model.channelsInitialized = true
  service.requestTreeRebuild()
  vi.advanceTimersByTime(49)
  enter(4, 'Query', { type: 1 })
  enter(5, 'Dan')
  service.requestTreeRebuild()
  vi.advanceTimersByTime(1)
  expect(trees().map(names)).toEqual([
    ['home', 'Channel 1', 'Ada', 'Bob', 'Dan', 'Channel 2', 'Eve', 'Channel 3'],
  ])
  vi.advanceTimersByTime(1_000)
  expect(trees()).toHaveLength(1)
  expect(model.tree).toBe(trees()[0])
})

test('what did not change stays the same, and alone it is no news', () => {
  const { model, service, trees, enter, reset } = openSession()
  service.rebuildTree()
  // The server lists everybody again from time to time.
  for (const client of model.clientMap.values()) model.clientMap.set(client.id, structuredClone(client))
  service.rebuildTree()
  expect(trees()).toHaveLength(1)

  enter(2, 'Bobby')
  service.rebuildTree()
  expect(changedIds(trees()[0]!, trees()[1]!)).toEqual(['server-root', 'ch-1', 'u-2'])
  model.serverGroups.set(6, { name: 'Admin', iconId: 0, sortId: 0, nameMode: 1, type: 1, savedb: true })
  enter(3, 'Eve', { channelID: 2n, serverGroups: ['6'] })
  service.rebuildTree()
  expect(changedIds(trees()[1]!, trees()[2]!)).toEqual(['server-root', 'ch-1', 'ch-2', 'u-3'])

  service.requestTreeRebuild()
  service.scheduleTalkingTreeRebuild(2)
  reset()
  expect(vi.getTimerCount()).toBe(0)
})

test('lamps that change together make one tree, the same as if all was drawn anew', () => {
  const { model, service, trees, talk } = openSession()
  service.rebuildTree()
  talk(1, true)
  vi.advanceTimersByTime(150)
  talk(2, true)
  talk(3, true)
  vi.advanceTimersByTime(50)
  expect(trees().map(talking)).toEqual([[], ['Ada', 'Bob']])
  expect(changedIds(trees()[0]!, trees()[1]!)).toEqual(['server-root', 'ch-1', 'u-1', 'u-2'])
  service.rebuildTree()
  expect(trees()).toHaveLength(2)

  // Who moves has their row elsewhere, until the tree is built again.
  talk(2, false)
  model.clientMap.set(2, { ...model.clientMap.get(2)!, channelID: 3n })
  service.requestTreeRebuild()
  vi.advanceTimersByTime(200)
  expect(trees().slice(2).map(talking)).toEqual([['Ada']])
  expect(names(trees()[2])).toEqual(['home', 'Channel 1', 'Ada', 'Channel 2', 'Eve', 'Channel 3', 'Bob'])
})

test('channels in channels without end are all there, and their people are seen talking', () => {
  const { model, service, trees, enter, talk } = openSession()
  const chain = Array.from({ length: 20_000 }, (_, at) => BigInt(at + 10))
  for (const id of chain) {
    const raw = { channel_flag_maxfamilyclients_inherited: '1' }
    const place = { parentID: id === 10n ? 1n : id - 1n, order: 0n }
    model.channelMap.set(id, { ...model.channelMap.get(1n)!, id, ...place, name: `Level ${id}`, raw })
  }
  const deepest = chain.at(-1)!
  enter(1, 'Ada', { channelID: deepest })
  model.ownChannelId = deepest
  service.rebuildTree()
  const channels = all(trees()[0]!).filter(({ name }) => name.startsWith('Level'))
  expect(channels.map(({ id }) => id)).toEqual(chain.map((id) => `ch-${id}`))
  expect(() => JSON.stringify(trees()[0])).not.toThrow()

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
  const { model, service, trees, enter } = openSession()
  enter(2, 'Bob', client)
  model.clientProperties.set(2, row)
  service.rebuildTree()
  expect(all(trees()[0]!).find(({ id }) => id === 'u-2')?.flags).toEqual(flags)
})
