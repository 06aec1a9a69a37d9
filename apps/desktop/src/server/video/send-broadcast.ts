import type { ScreenBroadcast, VideoBroadcastMode } from '@brondal/shared/video/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { commandErrorId, ERROR_INSUFFICIENT_PERMISSIONS } from '../../protocol/errors.ts'
import type { Session } from '../../session/session.ts'
import { clampVideoBitrate, videoBitrateLimit } from './bitrate-limit.ts'

const RETRY_FACTOR = 0.6
const LEAST_RETRY_BITRATE = 100_000

/**
 * Answers the bitrate that the server has accepted. Where it lets less through than it has told, it is asked once more
 * with less.
 */
export async function sendBroadcast(
  session: Session,
  mode: VideoBroadcastMode,
  { ssrc, maxBitrate, keyframeInterval, audioSsrc }: ScreenBroadcast,
  isWanted: () => boolean,
): Promise<number> {
  const client = session.service.requireConnectedClient()
  const clamped = () => clampVideoBitrate(maxBitrate, videoBitrateLimit(session))
  const send = async (bitrate: number) => {
    const values = {
      type: videoBroadcastType(mode),
      ssrc,
      audio_ssrc: audioSsrc > 0 ? audioSsrc : undefined,
      broadcast_bitrate_max: bitrate,
      broadcast_keyframe_interval: keyframeInterval,
    }
    await client.execCommand('broadcastvideo', values)
    return bitrate
  }
  const bitrate = clamped()
  try {
    return await send(bitrate)
  } catch (error) {
    const lower = lowerVideoBitrate(bitrate, clamped())
    if (ssrc === 0 || !isRefusal(error) || !lower || !isWanted()) throw error
    console.warn(`[rtc] ${mode}: refused with ${bitrate} bit/s, trying ${lower}`)
    return send(lower)
  }
}

/** The mode as servers write it. */
export const videoBroadcastType = (mode: VideoBroadcastMode) => (mode === 'screen' ? 1 : 0)

export const isRefusal = (error: unknown) => commandErrorId(error) === ERROR_INSUFFICIENT_PERMISSIONS

export function refusalInWords(session: Session, mode: VideoBroadcastMode, cause: unknown): Failure {
  const permission = session.model.permissionIdToName.get(Object(cause).failedPermId)
  const missing = permission ? ` ${t('video.missingPermission', { permission })}` : ''
  const limit = limitInWords(videoBitrateLimit(session))
  const key = mode === 'screen' ? 'video.screenRefused' : 'video.cameraRefused'
  return new Failure(key, { limit, missing }, { cause })
}

function limitInWords(kbps: number | null): string {
  if (kbps === null) return t('video.limitUnknown')
  return kbps < 0 ? t('video.unlimited') : t('video.limit', { kbps })
}

/** 0 where less would show nothing. `allowed` is what the server lets through by now. */
function lowerVideoBitrate(refused: number, allowed: number): number {
  const lower = Math.trunc(refused * RETRY_FACTOR)
  const next = allowed < refused ? allowed : lower
  return Math.min(lower, next) < LEAST_RETRY_BITRATE ? 0 : next
}
