import { expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { createTestCore } from '../testing.ts'
import { createChannelModel } from './channels.ts'

/** A server's channels as "parent: first second …"; the top level has the parent 0. */
function openServer(...levels: string[]) {
  const channelChanged = vi.fn()
  const core = createTestCore(
    { requestTreeRebuild: vi.fn(), rebuildTree: vi.fn(), clearChannelTreeBatch() {} },
    [{ channelChanged }],
  )
  Object.assign(core.service, createChannelModel(core))
  const { model, service } = core
  for (const [parent = '', channels = ''] of levels.map((level) => level.split(': '))) {
    channels.split(' ').reduce((order, cid) => {
      service.captureChannelListEntry({
        cid,
        cpid: parent,
        channel_order: order,
        channel_name: `Room ${cid}`,
      })
      return cid
    }, '0')
  }
  service.markChannelListFinished()
  vi.mocked(service.rebuildTree).mockClear()

  /** The channels below a parent, as their order leads from one to the next. */
  const below = (parent: bigint) => {
    const siblings = [...model.channelMap.values()].filter(({ parentID }) => parentID === parent)
    const chain: bigint[] = []
    while (chain.length <= siblings.length) {
      const [next, ...rest] = siblings.filter(({ order }) => order === (chain.at(-1) ?? 0n))
      if (!next) break
      expect(rest).toEqual([])
      chain.push(next.id)
    }
    return chain.join(' ')
  }
  return { ...core, below, channelChanged }
}

type Told = (service: ReturnType<typeof openServer>['service']) => void
const moved =
  (row: NotifyRow): Told =>
  (service) =>
    service.captureChannelMoved(row)
const gone =
  (cid: string): Told =>
  (service) =>
    service.removeAnnouncedChannel({ cid })
const listed =
  (...rows: NotifyRow[]): Told =>
  (service) =>
    service.captureChannelListEntry(rows)

test.each<{ when: string; told: Told; top: string; inner?: string }>([
  { when: 'a channel moves back', told: moved({ cid: '1', order: '2' }), top: '2 1 3' },
  { when: 'a channel moves to the front', told: moved({ cid: '3', order: '0' }), top: '3 1 2' },
  { when: 'a channel moves to where it is', told: moved({ cid: '2', order: '1' }), top: '1 2 3' },
  {
    when: 'a channel moves below another',
    told: moved({ cid: '2', cpid: '1', order: '7' }),
    top: '1 3',
    inner: '7 2 8',
  },
  {
    when: 'an edit moves a channel',
    told: listed({ cid: '7', pid: '0', channel_order: '1' }),
    top: '1 7 2 3',
    inner: '8',
  },
  {
    when: 'channels are made',
    told: listed({ cid: '4', cpid: '0', channel_order: '1' }, { cid: '5', cpid: '0', channel_order: '4' }),
    top: '1 4 5 2 3',
  },
  {
    when: 'an unknown channel moves into view',
    told: moved({ cid: '4', cpid: '1', order: '7' }),
    top: '1 2 3',
    inner: '7 4 8',
  },
  { when: 'a channel goes', told: gone('2'), top: '1 3' },
  {
    when: 'hidden channels come back',
    told(service) {
      for (const cid of ['1', '2']) gone(cid)(service)
      listed(
        { cid: '1', cpid: '0', channel_order: '0' },
        { cid: '2', cpid: '0', channel_order: '1' },
      )(service)
    },
    top: '1 2 3',
  },
  { when: 'a place cannot be read', told: moved({ cid: '1', order: 'first' }), top: '1 2 3' },
])('the order holds when $when', ({ told, top, inner = '7 8' }) => {
  const { service, below } = openServer('0: 1 2 3', '1: 7 8')
  told(service)
  expect([below(0n), below(1n)]).toEqual([top, inner])
})

test('thousands of channels each find their place at once', () => {
  const { service, model } = openServer('0: 1')
  const before = process.threadCpuUsage()
  for (let id = 2; id <= 40_000; id++) {
    service.captureChannelListEntry({ cid: String(id), cpid: '0', channel_order: '0' })
  }
  expect(process.threadCpuUsage(before).user).toBeLessThan(5_000_000)
  expect([...model.channelMap.values()].filter(({ id, order }) => order !== id + 1n)).toHaveLength(1)
})

test('until the first list is complete, channels stand as they say and nothing is drawn', () => {
  const { service, model } = openServer('0: 1')
  model.channelsInitialized = false
  service.captureChannelListEntry([{ cid: '2', channel_order: '0' }, { cid: '0' }, { cid: 'x' }, 'no row'])
  expect([...model.channelMap.values()].map(({ id, order }) => [id, order])).toEqual([
    [1n, 0n],
    [2n, 0n],
  ])
  service.markChannelListFinished()
  expect(service.rebuildTree).toHaveBeenCalledOnce()
})

test.each([
  { row: { cid: '2', channel_name: 'Lobby' }, isDrawn: true },
  { row: { cid: '2', channel_maxclients: '5' }, isDrawn: true },
  { row: { cid: '2', channel_flag_password: 'Yes' }, isDrawn: true },
  { row: { cid: '2', channel_description: 'Welcome' }, isDrawn: false },
  { row: { cid: '2', channel_name: 'Room 2' }, isDrawn: false },
])('$row asks for a new tree: $isDrawn', ({ row, isDrawn }) => {
  const { service, model, channelChanged } = openServer('0: 1 2')
  vi.mocked(service.requestTreeRebuild).mockClear()
  service.captureChannelListEntry(row)
  expect(vi.mocked(service.requestTreeRebuild).mock.calls).toHaveLength(isDrawn ? 1 : 0)
  expect(channelChanged).toHaveBeenLastCalledWith(expect.anything(), 2n)
  expect(model.channelMap.get(2n)).toMatchObject({ order: 1n, raw: { channel_order: '1', ...row } })
})

test('a nameless reply changes a known channel, but never its place', () => {
  const { service, model, below } = openServer('0: 1 2')
  service.captureChannelInfoLikeCommand('cid=1', { channel_order: '2', channel_topic: 'Tea' })
  service.captureChannelInfoLikeCommand('channel_name=Tea\\sroom', { cid: '2' })
  service.captureChannelInfoLikeCommand('cid=9', { channel_topic: 'Tea' })
  service.captureChannelInfoLikeCommand('notifychannelinfo', { cid: '1', channel_name: 'no' })
  service.captureChannelInfoLikeCommand('clid=1', { cid: '1', client_nickname: 'Ada' })
  expect([...model.channelMap.values()].map(({ name, raw }) => [name, raw.channel_topic])).toEqual([
    ['Room 1', 'Tea'],
    ['Tea room', undefined],
  ])
  expect(below(0n)).toBe('1 2')
})
