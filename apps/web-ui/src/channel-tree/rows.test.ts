// @vitest-environment jsdom
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { expect, test } from 'vitest'
import { flattenTree } from '../store/walk-tree.ts'
import { rowsToDraw } from '../table/visible-rows.ts'
import { collectClientIdsInBand } from './band-selection.ts'
import { channelDragHintFromOffset, resolveDropChannelId } from './drag-drop.ts'
import { rowForKey } from './keyboard.ts'
import { rowsMovedBy } from './steady-rows.ts'

const node = (id: string, children?: TreeNode[], parentId: string | null = null): TreeNode => {
  const type = id.startsWith('u-') ? 'user' : id.startsWith('ch-') ? 'channel' : 'server'
  return { id, type, name: id, parentId, children }
}
// server-root, ch-1, u-1, u-2, ch-2, u-3, ch-3
const rows = flattenTree([
  node('server-root', [node('ch-1', [node('u-1'), node('u-2'), node('ch-2', [node('u-3')])]), node('ch-3')]),
])

test.each([
  { from: 0, to: 140, ids: ['u-1', 'u-2', 'u-3'] },
  { when: 'upwards', from: 75, to: 45, ids: ['u-1', 'u-2'] },
  { when: 'that only touches rows', from: 51, to: 69, ids: [] },
  { when: 'from middle to middle', from: 50, to: 70, ids: ['u-1', 'u-2'] },
  { when: 'beyond the last row', from: 100, to: 9999, ids: ['u-3'] },
])('a band from $from to $to selects $ids', ({ from, to, ids }) => {
  expect(collectClientIdsInBand(rows, 20, { from, to })).toEqual(ids)
})

test.each([
  { from: 0, key: 'ArrowUp', to: 0 },
  { from: 6, key: 'ArrowDown', to: 6 },
  { from: 1, key: 'PageDown', to: 4 },
  { from: 5, key: 'ArrowLeft', to: 4 },
  { from: 4, key: 'ArrowLeft', to: 1 },
  { from: 0, key: 'ArrowLeft', to: undefined },
  { from: 4, key: 'ArrowRight', to: 5 },
  { from: 5, key: 'ArrowRight', to: undefined },
  { from: 2, key: 'End', to: 6 },
  { from: 2, key: 'm', to: undefined },
])('$key leads from row $from to row $to', ({ from, key, to }) => {
  expect(rowForKey(rows, from, key, 3)).toBe(to)
})

test.each([
  { when: 'somebody comes above', now: 'server-root ch-1 u-0 u-1 u-2 ch-2 u-3 ch-3', by: 1 },
  { when: 'somebody comes right below', now: 'server-root ch-1 u-1 u-2 u-9 ch-2 u-3 ch-3', by: 0 },
  { when: 'its neighbours leave', now: 'server-root ch-1 u-2 u-3 ch-3', by: -1 },
  { when: 'it goes to another channel', now: 'server-root ch-1 u-1 ch-2 u-3 ch-3 u-2@ch-3', by: -1 },
  { when: 'all channels collapse', now: 'server-root ch-1 ch-2 ch-3', by: -2 },
])('the place of a row moves by $by when $when', ({ now, by }) => {
  const nodes = now.split(' ').map((row) => {
    const [id, parentId = null] = row.split('@')
    return node(id!, undefined, parentId)
  })
  expect(rowsMovedBy(rows, flattenTree(nodes), 3)).toBe(by)
})

test('a row that is kept out of view is drawn once and in its place', () => {
  expect(rowsToDraw({ first: 2, end: 4 }, 7, [5, 0, 3, 5, -1, 9])).toEqual([0, 2, 3, 5])
})

test('a channel held over another one goes before, into or after it', () => {
  const offsets = [0, 0.25, 0.26, 0.75, 0.76]
  expect(offsets.map(channelDragHintFromOffset)).toEqual(['top', 'top', 'contain', 'contain', 'bottom'])
})

test.each([
  { target: node('ch-7'), channel: 'ch-7' },
  { target: node('u-7', [], 'ch-2'), channel: 'ch-2' },
  { target: node('u-7', [], 'c-2'), channel: 'ch-2' },
  { target: node('u-7'), channel: null },
  { target: node('server-root'), channel: null },
])('whoever is dropped on $target.id of $target.parentId gets into $channel', ({ target, channel }) => {
  expect(resolveDropChannelId(target)).toBe(channel)
})
