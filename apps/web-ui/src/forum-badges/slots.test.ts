import type { ForumBadge, ForumBadgesState } from '@brondal/shared/forum/records.ts'
import { expect, test } from 'vitest'
import { availableBadges, placeInFirstEmpty, placeInSlot, type Slots, slotsOf } from './slots.ts'

const badge = (id: number, slot?: number): ForumBadge => ({ id, name: `B${id}`, imageUrl: '', slot })
const ids = (slots: Slots) => slots.map((one) => one?.id ?? 0)
const team = badge(9)
const state = (badges: ForumBadge[], equipMax = 3): ForumBadgesState => ({
  badges: [team, ...badges],
  owned: [...[1, 2, 3, 4, 9].map((id) => badge(id)), { ...badge(8), slug: 'brd_team' }],
  equipMax,
  permanentBadges: [team],
})

test.each([
  { when: 'one has no slot', badges: [badge(1, 2), badge(2), badge(3, 1)], slots: [3, 1, 2] },
  { when: 'some are empty', badges: [badge(4, 1)], slots: [4, 0, 0] },
  { when: 'the account has more than a request takes', badges: [], equipMax: 12, slots: Array(8).fill(0) },
])('the slots when $when', ({ badges, equipMax, slots }) => {
  expect(ids(slotsOf(state(badges, equipMax)))).toEqual(slots)
})

test.each<{ when: string; from: number[]; put: (slots: Slots) => Slots; slots: number[] }>([
  { when: 'is clicked', from: [1, 0, 0], put: (at) => placeInFirstEmpty(at, badge(2)), slots: [1, 2, 0] },
  { when: 'finds no room', from: [1, 2, 3], put: (at) => placeInFirstEmpty(at, badge(4)), slots: [1, 2, 3] },
  { when: 'takes a place', from: [1, 2, 0], put: (at) => placeInSlot(at, 0, badge(4)), slots: [4, 2, 0] },
  { when: 'moves away', from: [1, 2, 0], put: (at) => placeInSlot(at, 2, badge(1)), slots: [0, 2, 1] },
  { when: 'meets another', from: [1, 2, 0], put: (at) => placeInSlot(at, 1, badge(1)), slots: [2, 1, 0] },
  { when: 'stays', from: [1, 2, 0], put: (at) => placeInSlot(at, 1, badge(2)), slots: [1, 2, 0] },
])('a badge that $when', ({ from, put, slots }) => {
  const after = put(from.map((id) => (id ? badge(id) : null)))
  expect(ids(after)).toEqual(slots)
  const free = [1, 2, 3, 4].filter((id) => !slots.includes(id))
  expect(ids(availableBadges(state([]), after))).toEqual(free)
})
