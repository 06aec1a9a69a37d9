import {
  freshHostSync,
  isSeekJump,
  nextStep,
  type PlayerMoment,
  timeAt,
} from '@brondal/shared/watch-together/in-step.ts'
import type { PlayerReport } from '@brondal/shared/watch-together/player-messages.ts'
import { controlRequestForHost, makeWatchTogetherControl } from '@brondal/shared/watch-together/watchers.ts'
import { brondalOn } from '../bridge/brondal.ts'
import {
  areGuestsAllowed,
  filmPosition,
  followedHost,
  publish,
  setPosition,
  tellOthers,
  useFilm,
} from './film.ts'
import { connectPlayer } from './player-frame.ts'
import { after } from './punctual.ts'
import { useWatcherLists, watchersIn } from './watcher-lists.ts'

const UNREACHABLE_AFTER_MS = 10_000
/** What the player does so long after a command of ours is no wish of people. */
const OWN_COMMAND_SETTLE_MS = 1_500
const PLAYER_START_SETTLE_MS = 4_000
const LOOKS_AGAIN_AFTER_MS = 250
/** Guests may use the remote control all the time, and servers refuse whoever tells everybody too much. */
const TELLS_EVERY_MS = 250
const SMALLEST_REQUESTED_SEEK_S = 1

/** Keeps the player in a frame in step with the host, or the others with it, until the returned function is called. */
export function runPlayer(frame: HTMLIFrameElement, videoId: string): () => void {
  const connection = connectPlayer(frame, hear)
  let moment: PlayerMoment = { status: 'paused', time: 0, at: performance.now() }
  let isReady = false
  let ownUntil = 0
  let sync = freshHostSync
  let stopLooking = () => {}
  let toldAt = Number.NEGATIVE_INFINITY
  let stopTelling: (() => void) | undefined

  const now = () => timeAt(moment, moment.at, performance.now())
  const isHost = () => useFilm.getState().film?.host === null
  const isOwnDoing = () => performance.now() < ownUntil || sync.meeting !== null
  const expectOwnDoing = (ms = OWN_COMMAND_SETTLE_MS) => {
    ownUntil = Math.max(ownUntil, performance.now() + ms)
  }

  /** Tells everybody at once, or as soon as the last time is long enough ago. */
  function tell(): void {
    const restMs = toldAt + TELLS_EVERY_MS - performance.now()
    if (restMs > 0) tellIn(restMs)
    else {
      toldAt = performance.now()
      publish()
    }
  }

  function tellIn(ms: number): void {
    stopTelling ??= after(ms, () => {
      stopTelling = undefined
      tell()
    })
  }

  function hear(report: PlayerReport): void {
    if (report.type === 'failed') {
      stopWaiting()
      useFilm.setState({ failure: report.reason })
    } else if (report.type === 'ready') start()
    else if (isReady) move(report)
  }

  function start(): void {
    isReady = true
    stopWaiting()
    expectOwnDoing(PLAYER_START_SETTLE_MS)
    useFilm.setState({ failure: null })
    // After another try, the film goes on where it was.
    const time = filmPosition()
    if (isHost() && time > 1) connection.tell({ type: 'seek', time })
    setPosition(now)
    follow()
  }

  function move(report: Extract<PlayerReport, { time: number }>): void {
    const before = moment
    const { time } = report
    moment = { status: report.type === 'state' ? report.state : before.status, time, at: performance.now() }
    const hasJumped = isSeekJump(before, moment)
    const isChange = report.type === 'state' && report.state !== 'buffering'
    // Whoever waits for the host watches with them already.
    if (isChange && !sync.meeting)
      useFilm.setState({ status: report.state === 'playing' ? 'playing' : 'paused' })

    if (isHost()) {
      if (isChange || (hasJumped && !isOwnDoing())) tell()
    } else if (isOwnDoing()) follow()
    else if (hasJumped || (isChange && report.state !== 'ended')) wish(hasJumped)
  }

  /** Somebody who follows has used the player. */
  function wish(isElsewhere: boolean): void {
    const host = followedHost()
    const { status } = useFilm.getState()
    if (!host || (!isElsewhere && status === host.status)) return
    if (host.guestControl) return void tellOthers(makeWatchTogetherControl(host, status, now()))
    sync = { ...sync, isForced: true }
    follow()
  }

  function follow(): void {
    stopLooking()
    const host = followedHost()
    if (!host || !isReady) return
    const next = nextStep(sync, host, moment, performance.now())
    if (next.sync.rate !== sync.rate) connection.tell({ type: 'speed', rate: next.sync.rate })
    sync = next.sync
    const { step } = next
    if (step.do === 'nothing') return
    // Else host and followers would take it for a wish of people, and echo each other.
    if (step.do !== 'wait') expectOwnDoing()
    if (step.do === 'seek') {
      connection.tell({ type: 'seek', time: step.time })
      connection.tell({ type: 'pause' })
    } else if (step.do !== 'wait') connection.tell({ type: step.do })
    stopLooking = after(step.do === 'wait' ? step.ms : LOOKS_AGAIN_AFTER_MS, follow)
  }

  const stopHearingGuests = brondalOn('media.watchTogetherReceived', (event) => {
    const { film, self } = useFilm.getState()
    if (!film || !self || !isReady || !isHost() || !areGuestsAllowed()) return
    if (event.connectionId !== film.tab.connectionId) return
    const list = watchersIn(useWatcherLists.getState(), film.tab.connectionId)
    const wanted = controlRequestForHost(event, self, list)
    if (!wanted) return
    expectOwnDoing()
    const isElsewhere = Math.abs(now() - wanted.time) > SMALLEST_REQUESTED_SEEK_S
    if (isElsewhere) connection.tell({ type: 'seek', time: wanted.time })
    connection.tell({ type: wanted.status === 'playing' ? 'play' : 'pause' })
    moment = { status: wanted.status, time: isElsewhere ? wanted.time : now(), at: performance.now() }
    useFilm.setState({ status: wanted.status })
    tellIn(TELLS_EVERY_MS)
  })
  const stopFollowing = useWatcherLists.subscribe(() => {
    if (followedHost()?.updatedAt !== sync.host?.updatedAt) follow()
  })
  const stopWaiting = after(UNREACHABLE_AFTER_MS, () => useFilm.setState({ failure: 'unreachable' }))
  connection.tell({ type: 'load', videoId })

  return () => {
    stopHearingGuests()
    stopFollowing()
    stopWaiting()
    stopLooking()
    stopTelling?.()
    connection.close()
  }
}
