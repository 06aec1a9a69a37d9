/*
 * Checks which rows of a permission overview count when several sources set the same permission.
 * Each case gives partial rows, which are filled up from a blank one, and the values that must
 * remain. The row helpers fit the shared context, client 5 in channel 3, unless a case overrides
 * their ids.
 */
import { expect, test } from 'vitest'
import { getEffectivePermissionRowIndexes } from './effective.ts'
import type { PermissionOverviewEntry } from './records.ts'

/**
 * Must differ from the 1 that blank rows carry, or ordinary rows would be read as the permission
 * to skip channel groups.
 */
const SKIP = 9
const context = { clientDatabaseId: 5, channelId: 3, skipChannelGroupPermissionId: SKIP }

type Row = Partial<PermissionOverviewEntry>
const fromGroup = (value: number, more?: Row): Row => ({ type: 0, id1: 6, value, ...more })
const fromClient = (value: number, more?: Row): Row => ({ type: 1, id1: 5, value, ...more })
const fromChannel = (value: number, more?: Row): Row => ({ type: 2, id1: 3, value, ...more })
const fromChannelGroup = (value: number, more?: Row): Row => ({ type: 3, id1: 3, id2: 8, value, ...more })
/**
 * Here id1 is the channel and id2 the client, whereas fromClient has the client in id1.
 */
const inChannel = (value: number, more?: Row): Row => ({ type: 4, id1: 3, id2: 5, value, ...more })

// Negated groups with 30, -1 and 10 give 10: the least wins, but -1 replaces no other. Without
// negation -1 replaces what came before it, and a greater value after it wins again. A client's
// own value hides the group's row together with its skip, so the channel group's 4 beats 2. A
// granted client row with channel 3 and client 5 counts as one in the channel, so 6 beats 75.
test.each<{ rows: Row[]; counts: number[]; when: string }>([
  { when: 'groups give different values', rows: [fromGroup(10), fromGroup(20)], counts: [20] },
  { when: 'a group negates', rows: [fromGroup(10, { negated: true }), fromGroup(20)], counts: [10] },
  {
    when: 'several groups negate',
    rows: [30, -1, 10].map((value) => fromGroup(value, { negated: true })),
    counts: [10],
  },
  { when: 'an unlimited group comes last', rows: [fromGroup(5), fromGroup(-1)], counts: [-1] },
  { when: 'an unlimited group comes first', rows: [fromGroup(-1), fromGroup(5)], counts: [5] },
  {
    when: 'the client has a value, and the group wants to skip',
    rows: [fromGroup(1, { skip: true }), fromClient(2), fromChannelGroup(4), fromChannel(3)],
    counts: [4],
  },
  { when: 'the client skips', rows: [fromClient(2, { skip: true }), fromChannelGroup(4)], counts: [2] },
  { when: 'the group skips', rows: [fromGroup(1, { skip: true }), fromChannel(3)], counts: [1] },
  {
    when: 'another channel and another client have values',
    rows: [fromGroup(1), fromChannel(3, { id1: 4 }), fromClient(7, { id1: 6 })],
    counts: [1],
  },
  { when: 'the client has a value in the channel', rows: [fromChannelGroup(4), inChannel(6)], counts: [6] },
  {
    when: 'the client skips all channel groups',
    rows: [fromClient(1, { permissionId: SKIP }), fromGroup(2), fromChannelGroup(4)],
    counts: [1, 2],
  },
  {
    when: 'the client may not skip channel groups',
    rows: [fromClient(1, { permissionId: SKIP, negated: true }), fromGroup(2), fromChannelGroup(4)],
    counts: [1, 4],
  },
  {
    when: 'the power to grant comes from elsewhere',
    rows: [
      fromGroup(1),
      fromChannel(3),
      fromGroup(75, { granted: true }),
      fromClient(6, { id1: 3, id2: 5, granted: true }),
    ],
    counts: [3, 6],
  },
])('when $when, $counts counts', ({ rows, counts }) => {
  const blank = { id1: 0, id2: 0, permissionId: 1, value: 0, negated: false, skip: false, granted: false }
  const all = rows.map((row) => ({ type: 0, ...blank, ...row }))
  const effective = getEffectivePermissionRowIndexes(all, context)
  // The result holds places in the list, in the order of the rows, so counts must follow that
  // order.
  expect([...effective].map((index) => all[index]!.value)).toEqual(counts)
})
