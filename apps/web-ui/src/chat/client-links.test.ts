// @vitest-environment jsdom
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { expect, test } from 'vitest'
import { createOfflineClientNode, findClientNodeInTree } from './client-links.ts'

const client = (clid: number, uid: string | undefined, nickname: string): TreeNode => ({
  id: `u-${clid}`,
  type: 'user',
  name: `[Admin] ${nickname}`,
  parentId: 'ch-1',
  meta: { clid, uid, nickname },
})
const tree: TreeNode[] = [
  {
    id: 'ch-1',
    type: 'channel',
    name: 'Lobby',
    parentId: null,
    children: [
      client(1, 'ada=', 'Ada'),
      client(2, 'bob=', 'Bob'),
      client(3, 'bob2', 'Bob'),
      client(4, undefined, 'Cleo'),
    ],
  },
]

test.each([
  { when: 'still has the client id', ref: { clid: 1, uid: 'ada=', name: 'Old name' }, found: 'u-1' },
  { when: 'came back with another one', ref: { clid: 2, uid: 'ada=', name: 'Ada' }, found: 'u-1' },
  {
    when: 'left, and somebody else got the client id',
    ref: { clid: 1, uid: 'gone', name: 'Eve' },
    found: undefined,
  },
  {
    when: 'left, and somebody else took the nickname',
    ref: { clid: null, uid: 'gone', name: 'Ada' },
    found: undefined,
  },
  { when: 'is only known by nickname', ref: { clid: null, uid: '', name: 'ADA' }, found: 'u-1' },
  { when: 'shares the nickname', ref: { clid: null, uid: '', name: 'Bob' }, found: undefined },
  { when: 'has no unique id here', ref: { clid: 4, uid: 'cleo', name: 'Cleo' }, found: 'u-4' },
])('a client who $when', ({ ref, found }) => {
  expect(findClientNodeInTree(tree, ref)?.id).toBe(found)
})

test('somebody who is gone has a menu as long as anything lasting is known of them', () => {
  expect(createOfflineClientNode({ clid: 5, uid: 'a/b=', name: '' })).toMatchObject({
    id: 'offline-uid-a%2Fb%3D',
    name: 'a/b=',
    flags: ['offline'],
    meta: { offline: true, uid: 'a/b=', clid: 5 },
  })
  expect(createOfflineClientNode({ clid: null, uid: '', name: 'Å b' })?.id).toBe('offline-nick-%C3%85%20b')
  expect(createOfflineClientNode({ clid: 5, uid: '', name: '' })).toBeNull()
})
