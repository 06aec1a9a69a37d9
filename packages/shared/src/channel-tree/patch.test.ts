import { expect, test } from 'vitest'
import { applyTreePatch, treePatch } from './patch.ts'
import type { TreeNode } from './records.ts'

const channel = (id: string, children: TreeNode[], name = id): TreeNode => ({
  id,
  type: 'channel',
  name,
  parentId: 'server-root',
  children,
})
const person = (id: string, flags: string[] = []): TreeNode => ({
  id,
  type: 'user',
  name: id,
  parentId: null,
  flags,
})

const [ada, bob, eve] = [person('ada'), person('bob'), person('eve')]
const garden = channel('garden', [eve])
const before = [channel('root', [channel('lobby', [ada, bob]), garden])]

test.each([
  { when: 'nothing changes', after: before, sent: [] },
  {
    when: 'somebody talks',
    after: [channel('root', [channel('lobby', [ada, person('bob', ['talking'])]), garden])],
    sent: ['root', 'lobby', 'bob'],
  },
  {
    when: 'a mark goes that was there',
    after: [channel('root', [channel('lobby', [ada, { ...bob, flags: undefined }]), garden])],
    sent: ['root', 'lobby', 'bob'],
  },
  {
    when: 'people change places',
    after: [channel('root', [channel('lobby', [bob, ada]), garden])],
    sent: ['root', 'lobby'],
  },
  {
    when: 'somebody changes the channel',
    after: [channel('root', [channel('lobby', [ada]), channel('garden', [bob, eve])])],
    sent: ['root', 'lobby', 'garden', 'bob'],
  },
  {
    when: 'a channel moves into another one',
    after: [channel('root', [channel('lobby', [ada, bob, garden])])],
    sent: ['root', 'lobby', 'garden', 'eve'],
  },
  { when: 'the connection ends', after: [], sent: [] },
])('a patch restores the tree when $when', ({ after, sent }) => {
  const arrived = JSON.stringify(treePatch(before, after))
  const restored = applyTreePatch(before, JSON.parse(arrived))
  expect(restored).toEqual(after)
  expect([...arrived.matchAll(/"id":"(\w+)"/g)].map(([, id]) => id)).toEqual(sent)
  // The pages redraw only the rows whose node is another object.
  expect(restored[0]?.children?.includes(garden)).toBe(after[0]?.children?.includes(garden))
})

test('the first patch holds the whole tree', () => {
  expect(applyTreePatch([], treePatch([], before))).toEqual(before)
})
