/*
 * Checks which people `clientChanges` reports between two trees of a server. The trees share node
 * objects wherever nothing changed, as the comparison goes by identity.
 */
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { expect, test } from 'vitest'
import { clientChanges } from './client-changes.ts'

const client = (clid: number, uid: string, flags: string[] = []): TreeNode => ({
  id: `u-${clid}`,
  type: 'user',
  name: uid,
  parentId: null,
  flags,
  meta: { clid, uid },
})
const channel = (id: string, ...children: TreeNode[]): TreeNode => ({
  id,
  type: 'channel',
  name: id,
  parentId: null,
  children,
})
const [ada, bob, eve] = [client(1, 'ada'), client(2, 'bob'), client(3, 'eve')]
/**
 * Same client id and same person as `bob`, but a new object, which is what makes it a change.
 */
const talkingBob = client(2, 'bob', ['talking'])
/**
 * Shares the id `u-2` with `bob` but has another uid, so the result is one person leaving and one
 * coming, not a single change.
 */
const newBob = client(2, 'carl')
const before = [channel('lobby', ada, bob), channel('garden', eve)]

test.each([
  { when: 'nothing changed', after: before, changes: [] },
  { when: 'the channels changed places', after: before.toReversed(), changes: [] },
  {
    when: 'somebody talks, and somebody has left',
    after: [channel('lobby', ada, talkingBob), channel('garden')],
    changes: [{ was: bob, is: talkingBob }, { was: eve }],
  },
  {
    when: 'somebody went to another channel',
    after: [channel('lobby', ada), channel('garden', eve, bob)],
    changes: [{ was: bob, is: bob }],
  },
  {
    when: 'a client id was given out again',
    after: [channel('lobby', ada, newBob), before[1]!],
    changes: [{ was: bob }, { is: newBob }],
  },
])('the people who changed when $when', ({ after, changes }) => {
  // The order counts too: Bob keeps the place he got from the old tree when his new node is added.
  expect(clientChanges(before, after)).toEqual(changes)
})
