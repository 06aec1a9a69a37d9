import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { createTestSession } from '../testing.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A server's channels as "parent: first second …"; the top level has the parent 0. */
function openServer(...levels: string[]) {
  const channelChanged = vi.fn()
  const session = createTestSession([{ channelChanged }])
  const { hear, model } = session
  for (const [parent = '', channels = ''] of levels.map((level) => level.split(': '))) {
    channels.split(' ').reduce((order, cid) => {
      hear('channellist', { cid, cpid: parent, channel_order: order, channel_name: `Room ${cid}` })
      return cid
    }, '0')
  }
  hear('channellistfinished')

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
  return { hear, model, below, channelChanged }
}

test.each<{ when: string; news: Record<string, NotifyRow[]>; top: string; inner?: string }>([
  { when: 'a channel moves back', news: { notifychannelmoved: [{ cid: '1', order: '2' }] }, top: '2 1 3' },
  {
    when: 'a channel moves to the front',
    news: { notifychannelmoved: [{ cid: '3', order: '0' }] },
    top: '3 1 2',
  },
  {
    when: 'a channel moves to where it is',
    news: { notifychannelmoved: [{ cid: '2', order: '1' }] },
    top: '1 2 3',
  },
  {
    when: 'a channel moves below another',
    news: { notifychannelmoved: [{ cid: '2', cpid: '1', order: '7' }] },
    top: '1 3',
    inner: '7 2 8',
  },
  {
    when: 'an edit moves a channel',
    news: { notifychanneledited: [{ cid: '7', pid: '0', channel_order: '1' }] },
    top: '1 7 2 3',
    inner: '8',
  },
  {
    when: 'channels are made',
    news: {
      notifychannelcreated: [
        { cid: '4', cpid: '0', channel_order: '1' },
        { cid: '5', cpid: '0', channel_order: '4' },
      ],
    },
    top: '1 4 5 2 3',
  },
  {
    when: 'an unknown channel moves into view',
    news: { notifychannelmoved: [{ cid: '4', cpid: '1', order: '7' }] },
    top: '1 2 3',
    inner: '7 4 8',
  },
  { when: 'a channel goes', news: { notifychanneldeleted: [{ cid: '2' }] }, top: '1 3' },
  {
    when: 'hidden channels come back',
    news: {
      notifychannelhide: [{ cid: '1' }, { cid: '2' }],
      notifychannelshow: [
        { cid: '1', cpid: '0', channel_order: '0' },
        { cid: '2', cpid: '0', channel_order: '1' },
      ],
    },
    top: '1 2 3',
  },
  {
    when: 'a place cannot be read',
    news: { notifychannelmoved: [{ cid: '1', order: 'first' }] },
    top: '1 2 3',
  },
])('the order holds when $when', ({ news, top, inner = '7 8' }) => {
  const { hear, below } = openServer('0: 1 2 3', '1: 7 8')
  for (const [command, rows] of Object.entries(news)) hear(command, ...rows)
  expect([below(0n), below(1n)]).toEqual([top, inner])
})

test('thousands of channels each find their place at once', () => {
  const { hear, model } = openServer('0: 1')
  const before = process.threadCpuUsage()
  for (let id = 2; id <= 40_000; id++) {
    hear('notifychannelcreated', { cid: String(id), cpid: '0', channel_order: '0' })
  }
  expect(process.threadCpuUsage(before).user).toBeLessThan(5_000_000)
  expect([...model.channelMap.values()].filter(({ id, order }) => order !== id + 1n)).toHaveLength(1)
})

test('until the first list is complete, channels stand as they say and nothing is drawn', () => {
  const { hear, model, sent } = createTestSession()
  hear('channellist', { cid: '1' }, { cid: '2', channel_order: '0' }, { cid: '0' }, { cid: 'x' })
  expect([...model.channelMap.values()].map(({ id, order }) => [id, order])).toEqual([
    [1n, 0n],
    [2n, 0n],
  ])
  vi.runAllTimers()
  expect(sent('connection.treeChanged')).toEqual([])
  hear('channellistfinished')
  expect(sent('connection.treeChanged')).toHaveLength(1)
})

test.each<{ row: NotifyRow; isDrawn: boolean }>([
  { row: { cid: '2', channel_name: 'Lobby' }, isDrawn: true },
  { row: { cid: '2', channel_maxclients: '5' }, isDrawn: true },
  { row: { cid: '2', channel_flag_password: 'Yes' }, isDrawn: true },
  { row: { cid: '2', channel_description: 'Welcome' }, isDrawn: false },
  { row: { cid: '2', channel_name: 'Room 2' }, isDrawn: false },
])('$row asks for a new tree: $isDrawn', ({ row, isDrawn }) => {
  const { hear, model, channelChanged } = openServer('0: 1 2')
  hear('notifychanneledited', row)
  expect(vi.getTimerCount()).toBe(isDrawn ? 1 : 0)
  expect(channelChanged).toHaveBeenLastCalledWith(expect.anything(), 2n)
  expect(model.channelMap.get(2n)).toMatchObject({ order: 1n, raw: { channel_order: '1', ...row } })
})

test('a nameless reply changes a known channel, but never its place', () => {
  const { hear, model, below } = openServer('0: 1 2')
  hear('cid=1', { channel_order: '2', channel_topic: 'Tea' })
  hear('channel_name=Tea\\sroom', { cid: '2' })
  hear('cid=9', { channel_topic: 'Tea' })
  hear('notifychannelinfo', { cid: '1', channel_name: 'no' })
  hear('clid=1', { cid: '1', client_nickname: 'Ada' })
  expect([...model.channelMap.values()].map(({ name, raw }) => [name, raw.channel_topic])).toEqual([
    ['Room 1', 'Tea'],
    ['Tea room', undefined],
  ])
  expect(below(0n)).toBe('1 2')
})
