/*
 * Checks how buildHolds turns whisper lists into holds: one for each server that has usable
 * targets, or a single empty one when there are none. The same id, binding, label and count are
 * merged into each expected hold, so the cases spell out only what differs.
 */
import { expect, test } from 'vitest'
import { buildHolds } from './holds.ts'
import { createEmptyWhisperList, type StoredWhisperTarget } from './lists.ts'

const person = (uid: string, serverKey: string): StoredWhisperTarget => ({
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
  serverKey: 'uid:one',
}
/**
 * Has neither server nor uid, so it reaches no hold but still counts in targetCount.
 */
const unfound: StoredWhisperTarget = { id: 'u-6', kind: 'client', label: 'Eve', needsReadd: true }

test.each([
  {
    when: 'has people on two servers',
    targets: [person('bob', 'uid:one'), person('eve', 'uid:two'), garden, unfound],
    holds: [
      { serverKey: 'uid:one', targetUids: ['bob'], targetChannelIds: [2] },
      { serverKey: 'uid:two', targetUids: ['eve'], targetChannelIds: [] },
    ],
  },
  {
    when: 'names nobody for sure',
    targets: [unfound],
    holds: [{ serverKey: '', targetUids: [], targetChannelIds: [] }],
  },
])('whom a whisper list means that $when', ({ targets, holds }) => {
  const friends = { ...createEmptyWhisperList('Friends'), hotkey: 'Control + KeyM', targets }
  const list = { id: friends.id, binding: 'ctrl+m', label: 'Friends', targetCount: targets.length }
  // The second list has no hotkey and must add nothing to the result.
  expect(buildHolds([friends, createEmptyWhisperList()])).toEqual(holds.map((hold) => ({ ...list, ...hold })))
})
