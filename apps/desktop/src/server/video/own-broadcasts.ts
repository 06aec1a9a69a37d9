import type {
  ScreenBroadcast,
  VideoBroadcastConfigureResult,
  VideoBroadcastMode,
} from '@brondal/shared/video/records.ts'
import { errorMessage } from '../../protocol/errors.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'
import {
  clampVideoBitrate,
  ensureVideoBitrateLimit,
  forgetAskedBitrateLimit,
  videoBitrateLimit,
} from './bitrate-limit.ts'
import { isRefusal, refusalInWords, sendBroadcast, videoBroadcastType } from './send-broadcast.ts'

/** The new channel's rights arrive first. */
const REBROADCAST_AFTER_MS = 200

const ownBroadcastsOf = keptForConnection((_, signal) => {
  const own = {
    /** Those that the server has accepted. */
    running: new Map<VideoBroadcastMode, ScreenBroadcast>(),
    /** What people last wanted of each. An answer to anything older changes nothing. */
    wanted: new Map<VideoBroadcastMode, ScreenBroadcast>(),
    rebroadcast: undefined as NodeJS.Timeout | undefined,
  }
  signal.addEventListener('abort', () => forgetAll(own))
  return own
})
type Own = ReturnType<typeof ownBroadcastsOf>

/** Answers the bitrate that the server has accepted. An `ssrc` of 0 stops. */
export async function startVideoBroadcast(
  session: Session,
  mode: VideoBroadcastMode,
  { ssrc, maxBitrate, keyframeInterval, audioSsrc }: ScreenBroadcast,
): Promise<number> {
  session.service.requireConnectedClient()
  const own = ownBroadcastsOf(session)
  const hasSound = mode === 'screen' && ssrc > 0 && audioSsrc !== ssrc
  const broadcast = { ssrc, maxBitrate, keyframeInterval, audioSsrc: hasSound ? audioSsrc : 0 }
  if (ssrc === 0) forget(own, mode)
  own.wanted.set(mode, broadcast)
  const isWanted = () => own.wanted.get(mode) === broadcast
  try {
    const bitrate = await sendBroadcast(session, mode, broadcast, isWanted)
    if (ssrc > 0 && isWanted()) own.running.set(mode, broadcast)
    // What the server takes for a flood goes again, and may come after the stop.
    if (!own.wanted.has(mode)) await stopVideoBroadcast(session, mode)
    return bitrate
  } catch (error) {
    throw isRefusal(error) ? refusalInWords(session, mode, error) : error
  }
}

/** Whatever the server says to it, people have stopped. */
export async function stopVideoBroadcast(session: Session, mode: VideoBroadcastMode): Promise<void> {
  forget(ownBroadcastsOf(session), mode)
  const { client, state } = session.model
  if (state !== 'connected') return
  await client?.execCommand('broadcastvideo', { type: videoBroadcastType(mode), ssrc: 0 }).catch(() => {})
}

export async function stopOwnBroadcasts(session: Session): Promise<void> {
  const modes = [...ownBroadcastsOf(session).wanted.keys()]
  await Promise.all(modes.map((mode) => stopVideoBroadcast(session, mode)))
}

export async function configureVideoBroadcast(
  session: Session,
  mode: VideoBroadcastMode,
  wanted: number,
): Promise<VideoBroadcastConfigureResult> {
  const bitrate = clampVideoBitrate(wanted, videoBitrateLimit(session))
  const { client, state } = session.model
  if (!client || state !== 'connected') return { ok: false, mode, bitrate, reason: 'not-connected' }
  const values = { bt: videoBroadcastType(mode), broadcast_bitrate_max: bitrate }
  try {
    await client.execCommand('broadcastvideoconfigure', values)
    const running = ownBroadcastsOf(session).running.get(mode)
    if (running) running.maxBitrate = wanted
    return { ok: true, mode, bitrate }
  } catch (error) {
    const message = errorMessage(error)
    console.warn(`[rtc] ${mode}: the bitrate stays as it is:`, message)
    return { ok: false, mode, bitrate, reason: reasonOf(error), message }
  }
}

/** The server has ended one by itself: the right to it was taken away, or it was far larger than agreed. */
export function endOwnBroadcast(session: Session, mode: VideoBroadcastMode): void {
  const own = ownBroadcastsOf(session)
  if (!own.running.has(mode)) return
  forget(own, mode)
  session.broadcast('media.ownBroadcastEnded', { mode, reason: 'permission', message: '' })
}

/** The server ends them all by itself. */
export function forgetOwnBroadcasts(session: Session): void {
  forgetAll(ownBroadcastsOf(session))
}

/** The server ends own broadcasts when people change the channel. They go on in the new one. */
export function takeBroadcastsAlong(session: Session): void {
  forgetAskedBitrateLimit(session)
  const own = ownBroadcastsOf(session)
  clearTimeout(own.rebroadcast)
  own.rebroadcast = setTimeout(() => void rebroadcast(session, own), REBROADCAST_AFTER_MS)
}

async function rebroadcast(session: Session, own: Own): Promise<void> {
  if (own.running.size > 0) await ensureVideoBitrateLimit(session)
  for (const mode of ['screen', 'camera'] as const) {
    const broadcast = own.running.get(mode)
    if (!broadcast) continue
    const isWanted = () => own.running.get(mode) === broadcast
    try {
      await sendBroadcast(session, mode, broadcast, isWanted)
    } catch (error) {
      if (!isWanted() || session.model.state !== 'connected') continue
      forget(own, mode)
      const message = errorMessage(error)
      console.warn(`[rtc] ${mode}: the broadcast ends with the change of the channel:`, message)
      session.broadcast('media.ownBroadcastEnded', { mode, reason: reasonOf(error), message })
    }
  }
}

function forget(own: Own, mode: VideoBroadcastMode): void {
  own.wanted.delete(mode)
  own.running.delete(mode)
}

function forgetAll(own: Own): void {
  clearTimeout(own.rebroadcast)
  own.wanted.clear()
  own.running.clear()
}

const reasonOf = (error: unknown) => (isRefusal(error) ? 'permission' : 'failed')
