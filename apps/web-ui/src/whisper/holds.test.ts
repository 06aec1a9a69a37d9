// @vitest-environment jsdom
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { expect, test } from 'vitest'
import { client } from '../testing/two-servers.ts'
import { buildHolds } from './holds.ts'
import { createEmptyWhisperList, type StoredWhisperTarget } from './lists.ts'

const HERE = 'uid:one'
const person = (uid: string, serverKey = HERE): StoredWhisperTarget => ({
  id: uid,
  kind: 'client',
  label: uid,
  uid,
  serverKey,
})
const garden: StoredWhisperTarget = {
  id: 'g',
  kind: 'channel',
  label: 'Garden',
  channelId: 2,
  serverKey: HERE,
}
const tree: TreeNode[] = [
  {
    ...{ id: 'ch-2', type: 'channel', name: 'Garden', parentId: null },
    children: [client(1, 'Ada', ['self']), client(5, 'Bob'), client(6, 'Eve')],
  },
]

test.each([
  {
    when: 'people are on its server',
    serverKey: HERE,
    found: {
      clientIds: [5],
      channelIds: [2],
      targetUids: ['uid-Ada', 'uid-Bob', 'gone'],
      targetChannelIds: [2],
    },
  },
  {
    when: 'there is no connection',
    serverKey: '',
    found: { clientIds: [], channelIds: [], targetUids: [], targetChannelIds: [] },
  },
])('whom a whisper list means when $when', ({ serverKey, found }) => {
  const targets = [person('uid-Ada'), person('uid-Bob'), person('uid-Eve', 'uid:two'), person('gone'), garden]
  const unfound: StoredWhisperTarget = { id: 'u-6', kind: 'client', label: 'Eve', needsReadd: true }
  const friends = {
    ...createEmptyWhisperList('Friends'),
    hotkey: 'Control + KeyM',
    targets: [...targets, unfound],
  }
  expect(buildHolds([friends, createEmptyWhisperList()], serverKey, tree)).toEqual([
    { id: friends.id, binding: 'ctrl+m', label: 'Friends', targetCount: 6, serverKey, ...found },
  ])
})
