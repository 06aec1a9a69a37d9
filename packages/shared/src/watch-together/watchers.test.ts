import { expect, test } from 'vitest'
import type { WatchTogetherMessage } from './records.ts'
import {
  controlRequestForHost,
  expireWatchTogether,
  makeWatchTogetherControl,
  makeWatchTogetherUpdate,
  reduceWatchTogether,
  type WatcherList,
  withoutPerson,
  withReturned,
} from './watchers.ts'

const NAMES = ['', 'Ada', 'Bob', 'Cara']
const person = (clientId: number) => ({ clientId, clientUniqueId: `uid-${clientId}` })

const says = (clientId: number, message: WatchTogetherMessage, timestamp = 0) => ({
  ...{ ...person(clientId), clientName: NAMES[clientId] ?? '', message, timestamp },
})
const hosts = (videoUrl = 'film', guestControl = false) =>
  makeWatchTogetherUpdate({ videoUrl, status: 'playing', time: 5, guestControl })
const follows = (clientId: number) =>
  makeWatchTogetherUpdate({
    ...{ videoUrl: 'film', status: 'playing', time: 4 },
    ...{ followingId: clientId, followingUniqueId: `uid-${clientId}` },
  })
const closes: WatchTogetherMessage = { type: 'player-closed', payload: {} }

const after = (...events: ReturnType<typeof says>[]) => events.reduce(reduceWatchTogether, [] as WatcherList)
const inWords = (list: WatcherList) =>
  list.map(({ clientId, videoUrl, followers }) =>
    `${clientId} ${videoUrl || '?'}: ${followers.map((follower) => follower.clientId).join(' ')}`.trim(),
  )

test.each([
  { when: 'somebody follows', events: [says(1, hosts()), says(2, follows(1))], seen: ['1 film: 2'] },
  { when: 'the follower is heard first', events: [says(2, follows(1))], seen: ['1 ?: 2'] },
  {
    when: 'the host is heard after them',
    events: [says(2, follows(1)), says(1, hosts())],
    seen: ['1 film: 2'],
  },
  {
    when: 'a follower begins a film of their own',
    events: [says(1, hosts()), says(2, follows(1)), says(2, hosts('other'))],
    seen: ['1 film:', '2 other:'],
  },
  {
    when: 'a host follows somebody else',
    events: [says(1, hosts()), says(2, hosts()), says(1, follows(2))],
    seen: ['2 film: 1'],
  },
  {
    when: 'a follower leaves',
    events: [says(1, hosts()), says(2, follows(1)), says(2, closes)],
    seen: ['1 film:'],
  },
  { when: 'the host leaves', events: [says(1, hosts()), says(2, follows(1)), says(1, closes)], seen: [] },
  {
    when: 'the host is silent for two minutes, whatever the followers say',
    events: [says(1, hosts()), says(2, follows(1), 119_999), says(3, hosts(), 120_000)],
    seen: ['3 film:'],
  },
])('who watches what when $when', ({ events, seen }) => {
  expect(inWords(after(...events))).toEqual(seen)
})

test('whoever is silent goes, and nothing changes before that', () => {
  const list = after(says(1, hosts(), 5_000), says(2, follows(1)))
  expect(expireWatchTogether(list, 119_999)).toBe(list)
  expect(inWords(expireWatchTogether(list, 120_000))).toEqual(['1 film:'])
  expect(expireWatchTogether(list, 125_000)).toEqual([])
})

test.each([
  { who: 'the host', left: 1, backAs: 9, seen: ['9 film: 2'] },
  { who: 'a follower', left: 2, backAs: 9, seen: ['1 film: 9'] },
  { who: 'the host for good', left: 1, seen: [] },
  { who: 'a follower for good', left: 2, seen: ['1 film:'] },
])('when $who leaves the server', ({ left, backAs, seen }) => {
  const list = after(says(1, hosts()), says(2, follows(1)))
  const leave = (list: WatcherList) =>
    backAs ? withReturned(list, person(left), backAs) : withoutPerson(list, person(left))
  const next = leave(list)
  expect(inWords(next)).toEqual(seen)
  // They may have been heard already.
  const back = { ...says(9, hosts('late')), clientUniqueId: person(left).clientUniqueId }
  if (backAs) expect(inWords(leave(reduceWatchTogether(list, back)))).toEqual(seen)
  expect(leave(next)).toBe(next)
})

test('hosts who were only named stay few, and make room for real ones', () => {
  const named = Array.from({ length: 300 }, (_, index) => says(3, follows(index + 10)))
  const list = after(...named, says(1, hosts()))
  expect([list.length, list.at(-1)!.clientId]).toEqual([200, 1])
})

test('nobody has followers without end', () => {
  const many = Array.from({ length: 300 }, (_, index) => says(index + 10, follows(1)))
  expect(after(says(1, hosts()), ...many)[0]?.followers).toHaveLength(200)
})

test.each([
  { from: 2, to: person(1), isHeard: true },
  { from: 3, to: person(1), isHeard: false },
  { from: 2, to: { ...person(1), clientUniqueId: 'before' }, isHeard: false },
])('the host hears only their own followers: $from to $to.clientUniqueId', ({ from, to, isHeard }) => {
  const list = after(says(1, hosts()), says(2, follows(1)))
  const request = says(from, makeWatchTogetherControl(to, 'paused', -1))
  expect(controlRequestForHost(request, person(1), list)).toEqual(
    isHeard ? { status: 'paused', time: 0 } : undefined,
  )
  expect(reduceWatchTogether(list, request)).toBe(list)
})
