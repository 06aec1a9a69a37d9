import { expect, test } from 'vitest'
import {
  freshHostSync,
  type HostState,
  type HostSync,
  isSeekJump,
  nextStep,
  type PlayerMoment,
  timeAt,
} from './in-step.ts'

/** A player that takes its time, as real ones do. `loadMs` is what each seek costs. */
function createPlayer(loadMs: number[]) {
  let isPlaying = false
  let time = 0
  let at = 0
  let loadsUntil = 0
  let rate = 1
  const timeBy = (now: number) =>
    isPlaying ? time + (rate * Math.max(0, now - Math.max(at, loadsUntil))) / 1000 : time
  return {
    seek(to: number, now: number) {
      Object.assign(this, { seeks: this.seeks + 1 })
      ;[time, at, isPlaying, loadsUntil] = [to, now, false, now + (loadMs.shift() ?? 0)]
    },
    set(plays: boolean, now: number) {
      ;[time, at, isPlaying] = [timeBy(now), now, plays]
    },
    speed(to: number, now: number) {
      if (to !== rate) [time, at, rate] = [timeBy(now), now, to]
    },
    seeks: 0,
    state: (now: number): PlayerMoment => ({
      status: now < loadsUntil ? 'buffering' : isPlaying ? 'playing' : 'paused',
      time: timeBy(now),
      at: now,
    }),
  }
}

/** Follows what the host says, by the time at which it is heard, and answers where both are in the end. */
function follow(said: HostState[], loadMs: number[], untilMs: number, canBeFaster = true) {
  const player = createPlayer(loadMs)
  let memory = freshHostSync
  let host = said[0]!
  for (let now = 0; now <= untilMs; now += 10) {
    host = said.findLast(({ updatedAt }) => updatedAt <= now) ?? host
    const { step, sync } = nextStep(memory, host, player.state(now), now)
    memory = sync
    player.speed(canBeFaster ? sync.rate : 1, now)
    if (step.do === 'seek') player.seek(step.time, now)
    if (step.do === 'play' || step.do === 'pause') player.set(step.do === 'play', now)
  }
  const { status, time } = player.state(untilMs)
  const behindS = timeAt(host, host.updatedAt, untilMs) - time
  return { status, isInStep: Math.abs(behindS) < 0.1, seeks: player.seeks }
}

const playing = (time: number, updatedAt: number): HostState => ({ status: 'playing', time, updatedAt })
const paused = (time: number, updatedAt: number): HostState => ({ status: 'paused', time, updatedAt })

test.each([
  { when: 'they join', said: [playing(60, 0)], loadMs: [1300], seeks: 1 },
  { when: 'loading takes longer than the host', said: [playing(60, 0)], loadMs: [2600, 2600], seeks: 2 },
  { when: 'the host is heard of late', said: [playing(60, 0), playing(61, 1500)], loadMs: [900], seeks: 1 },
  { when: 'the host jumps', said: [playing(60, 0), playing(20, 4000)], loadMs: [900, 900], seeks: 2 },
  {
    when: 'the host jumps while they wait',
    said: [playing(60, 0), playing(20, 1000)],
    loadMs: [900, 900],
    seeks: 2,
  },
  { when: 'the host pauses', said: [playing(60, 0), paused(64, 4000)], loadMs: [900], seeks: 1 },
  {
    when: 'the host pauses while they wait',
    said: [playing(60, 0), paused(61, 1000)],
    loadMs: [900],
    seeks: 2,
  },
  {
    when: 'the host goes on, and they had paused later',
    said: [playing(60, 0), paused(63.6, 4000), playing(63.6, 6000)],
    loadMs: [900],
    seeks: 1,
  },
  {
    when: 'the host begins while they still load',
    said: [paused(60, 0), playing(60, 500)],
    loadMs: [1300, 900],
    seeks: 2,
  },
  {
    when: 'the host is heard to go on late',
    said: [playing(60, 0), paused(64, 4000), playing(64.4, 6000)],
    loadMs: [900, 900],
    seeks: 2,
  },
])('followers are in step when $when', ({ said, loadMs, seeks }) => {
  const { status } = said.at(-1)!
  expect(follow(said, loadMs, 12_000)).toEqual({ status, isInStep: true, seeks })
})

test.each([
  { when: 'skips 2 s', host: playing(66, 4000), canBeFaster: true, seeks: 2 },
  { when: 'is 0.7 s ahead', host: playing(64.7, 4000), canBeFaster: true, seeks: 1 },
  { when: 'is 0.7 s behind', host: playing(63.3, 4000), canBeFaster: true, seeks: 1 },
  {
    when: 'is 0.7 s ahead of a player with one speed',
    host: playing(64.7, 4000),
    canBeFaster: false,
    seeks: 2,
  },
])('followers make up for it when the host $when', ({ host, canBeFaster, seeks }) => {
  expect(follow([playing(60, 0), host], [900, 900], 40_000, canBeFaster)).toEqual({
    ...{ status: 'playing', isInStep: true, seeks },
  })
})

const here: HostSync = { ...freshHostSync, isForced: false }
test.each([
  { when: '0.4 s behind', sync: here, host: playing(60.4, 0), does: 'nothing' },
  { when: '2 s behind for a moment', sync: here, host: playing(62, 0), does: 'wait' },
  { when: '4 s behind', sync: here, host: playing(64, 0), does: 'seek' },
  {
    when: '4 s behind just after a seek',
    sync: { ...here, lastSeekAt: -7_999 },
    host: playing(64, 0),
    does: 'wait',
  },
  { when: 'somewhere else by their own choice', sync: freshHostSync, host: playing(61, 0), does: 'seek' },
  { when: 'playing alone', sync: here, host: paused(60, 0), does: 'pause' },
])('a follower who is $when: $does', ({ sync, host, does }) => {
  expect(nextStep(sync, host, { status: 'playing', time: 60, at: 0 }, 0).step.do).toBe(does)
})

test('a film that is over does not begin anew', () => {
  expect(nextStep(here, playing(60.2, 0), { status: 'ended', time: 60, at: 0 }, 0).step).toEqual({
    do: 'nothing',
  })
})

test.each([
  { when: 'played on', time: 10.5, isJump: false },
  { when: 'stood still to load', time: 10, isJump: false },
  { when: 'went back', time: 5, isJump: true },
  { when: 'went ahead', time: 15, isJump: true },
])('a player that $when: jump $isJump', ({ time, isJump }) => {
  expect(isSeekJump({ status: 'playing', time: 10, at: 0 }, { status: 'playing', time, at: 500 })).toBe(
    isJump,
  )
})
