import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { expect, test } from 'vitest'
import type { ChannelEditTarget } from './address.ts'
import { findPlace, placeToSend } from './siblings.ts'

const channel = (id: string, children: TreeNode[] = []): TreeNode => ({
  id,
  type: 'channel',
  name: id,
  parentId: null,
  children,
})
const ada: TreeNode = { id: 'u-1', type: 'user', name: 'Ada', parentId: 'ch-2' }
const tree: TreeNode[] = [
  {
    ...{ id: 'server-root', type: 'server', name: 'Home', parentId: null },
    children: [channel('ch-1'), channel('ch-2', [ada, channel('ch-21'), channel('ch-22')]), channel('ch-3')],
  },
]
const create = (parentChannelId?: string): ChannelEditTarget => ({
  mode: 'create',
  parentChannelId,
  name: '',
})
const edit = (channelId: string): ChannelEditTarget => ({ mode: 'edit', channelId, name: '' })

test.each([
  { what: 'a new channel', target: create(), siblings: 'ch-1 ch-2 ch-3', after: 'ch-3', sent: 'ch-3' },
  {
    what: 'a new sub-channel',
    target: create('ch-2'),
    siblings: 'ch-21 ch-22',
    after: 'ch-22',
    sent: 'ch-22',
  },
  { what: 'the first sub-channel', target: create('ch-1'), siblings: '', after: '', sent: '' },
  { what: 'an edited channel', target: edit('ch-3'), siblings: 'ch-1 ch-2', after: 'ch-2', sent: undefined },
  { what: 'the first of two', target: edit('ch-21'), siblings: 'ch-22', after: '', sent: undefined },
  { what: 'a chosen place', target: edit('ch-3'), chosen: '', siblings: 'ch-1 ch-2', after: '', sent: '' },
  {
    what: 'a chosen place that has gone',
    target: edit('ch-3'),
    chosen: 'ch-9',
    ...{ siblings: 'ch-1 ch-2', after: 'ch-2', sent: 'ch-2' },
  },
])('$what stands after "$after"', ({ target, chosen, siblings, after, sent }) => {
  const place = findPlace(tree, target, chosen)
  expect([place.siblings.map(({ channelId }) => channelId).join(' '), place.after]).toEqual([siblings, after])
  expect(placeToSend(tree, target, chosen)).toBe(sent)
})

test('while there is no tree, the server finds a place', () => {
  expect(placeToSend([], create())).toBeUndefined()
})
