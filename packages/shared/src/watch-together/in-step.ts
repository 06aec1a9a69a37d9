import type { PlayerState } from './player-messages.ts'
import type { WatchTogetherWatcher } from './watchers.ts'

const WATCH_TOGETHER_MAX_DRIFT_S = 3
const WATCH_TOGETHER_SEEK_COOLDOWN_MS = 8_000
/** Nobody notices less, but everybody notices a seek. */
const SMALLEST_CORRECTION_S = 0.5
/** Whoever has to seek anyway hears the joke with the others. */
const IN_STEP_S = 0.3
/** How far ahead of the host a follower waits for them, and how far if loading took longer than that. */
const LEADS_S = [2, 5]
const SEEK_JUMP_S = 1.5
/** What lasts no longer may come from the line to the host. */
const AWAY_MS = 1000
/** Nobody hears that a film is so much faster or slower. */
const GENTLE_SHARE = 0.06
const GENTLY_UP_TO_S = 1
/** Not every player can be so little faster. */
const GENTLY_UP_TO_MS = 20_000
const GENTLE_LOOK_MS = 500

export type HostState = Pick<WatchTogetherWatcher, 'status' | 'time' | 'updatedAt'>
/** What a player was last heard to do. While it buffers, it is on its way to where it was sent. */
export type PlayerMoment = { status: PlayerState; time: number; at: number }

/** What a follower remembers from one look to the next. */
export type HostSync = {
  host: HostState | null
  /** Where the follower waits for the host, and for how many times. */
  meeting: { time: number; tries: number } | null
  lastSeekAt: number
  /** The follower has just come, or was somewhere else by their own choice. */
  isForced: boolean
  /** Since when they play at another place than the host. */
  awaySince: number | null
  /** How fast the player has to play meanwhile. */
  rate: number
}
export const freshHostSync: HostSync = {
  host: null,
  meeting: null,
  lastSeekAt: Number.NEGATIVE_INFINITY,
  isForced: true,
  awaySince: null,
  rate: 1,
}

export type Step =
  /** The player then stays paused there. */
  | { do: 'seek'; time: number }
  | { do: 'play' }
  | { do: 'pause' }
  /** Look again after so long. */
  | { do: 'wait'; ms: number }
  | { do: 'nothing' }

/** Where a player is by now that was last heard of at `at`. */
export const timeAt = ({ status, time }: Omit<PlayerMoment, 'at'>, at: number, now: number): number =>
  status === 'playing' ? time + Math.max(0, now - at) / 1000 : time

/** What a follower's player has to do next to be in step with the host. */
export function nextStep(
  sync: HostSync,
  host: HostState,
  player: PlayerMoment,
  now: number,
): { step: Step; sync: HostSync } {
  const hostTime = timeAt(host, host.updatedAt, now)
  const behindS = hostTime - timeAt(player, player.at, now)
  const drift = Math.abs(behindS)
  const wasPaused = sync.host?.status === 'paused'
  // A host who begins while this player still loads is ahead of it from then on.
  const isLeftBehind = wasPaused && host.status === 'playing' && player.status === 'buffering'
  const isForced = sync.isForced || isLeftBehind || hasJumped(sync.host, host)
  const known = { ...sync, host, isForced: false, awaySince: null, rate: 1 }
  const hasRested = now - sync.lastSeekAt > WATCH_TOGETHER_SEEK_COOLDOWN_MS
  const seek = (time: number, meeting: HostSync['meeting']) => ({
    step: { do: 'seek', time } as const,
    sync: { ...known, meeting, lastSeekAt: now },
  })
  const meet = (tries: number) => {
    const time = hostTime + LEADS_S[tries]!
    return seek(time, { time, tries: tries + 1 })
  }

  if (host.status === 'paused') {
    const mayGo = isForced || sync.meeting !== null || hasRested
    if (mayGo && drift > SMALLEST_CORRECTION_S) return seek(hostTime, null)
    return {
      step: { do: player.status === 'playing' ? 'pause' : 'nothing' },
      sync: { ...known, meeting: null },
    }
  }

  // Each has paused a moment after the host, and here they wait for each other.
  const hasResumed = wasPaused && player.status === 'paused'
  const meeting = hasResumed ? { time: player.time, tries: 0 } : sync.meeting
  if (meeting && !isForced) {
    const { time, tries } = meeting
    const isThere = player.status !== 'buffering' && Math.abs(player.time - time) < 1
    if (isThere && player.status === 'playing') return { step: { do: 'pause' }, sync: known }
    const aheadS = (isThere ? player.time : time) - hostTime
    if (aheadS > 0) return { step: { do: 'wait', ms: Math.ceil(aheadS * 1000) }, sync: { ...known, meeting } }
    if ((!isThere || aheadS < -IN_STEP_S) && tries < LEADS_S.length) return meet(tries)
    return { step: { do: 'play' }, sync: { ...known, meeting: null } }
  }

  const isAway = isForced ? drift > IN_STEP_S : hasRested && drift > WATCH_TOGETHER_MAX_DRIFT_S
  // The film is over for the follower a moment before the host says so. Played on, it would begin anew.
  if (player.status === 'ended' && hostTime > player.time - 1) return { step: { do: 'nothing' }, sync: known }
  if (isAway) return meet(0)
  // Only a player that plays shows how far behind it is.
  const together = { ...known, isForced: isForced && player.status !== 'playing', meeting: null }
  if (player.status !== 'playing')
    return { step: { do: player.status === 'buffering' ? 'nothing' : 'play' }, sync: together }

  const isMadeUpFor = sync.rate !== 1 && behindS * (sync.rate - 1) <= 0
  if (isMadeUpFor || drift <= (sync.rate === 1 ? SMALLEST_CORRECTION_S : IN_STEP_S / 3))
    return { step: { do: 'nothing' }, sync: together }
  const awaySince = sync.awaySince ?? now
  const awayMs = now - awaySince
  const isGentle = drift <= GENTLY_UP_TO_S && awayMs < GENTLY_UP_TO_MS
  if (awayMs >= AWAY_MS && !isGentle && hasRested) return meet(0)
  const rate = awayMs >= AWAY_MS && isGentle ? 1 + Math.sign(behindS) * GENTLE_SHARE : 1
  return { step: { do: 'wait', ms: GENTLE_LOOK_MS }, sync: { ...together, awaySince, rate } }
}

/** Whether somebody has gone elsewhere in the film. While it loads it stands still, and that is nobody's wish. */
export function isSeekJump(before: PlayerMoment, after: PlayerMoment): boolean {
  const moved = after.time - before.time
  return moved < -SEEK_JUMP_S || moved > (after.at - before.at) / 1000 + SEEK_JUMP_S
}

const hasJumped = (before: HostState | null, host: HostState) =>
  before !== null &&
  Math.abs(host.time - timeAt(before, before.updatedAt, host.updatedAt)) > WATCH_TOGETHER_MAX_DRIFT_S
