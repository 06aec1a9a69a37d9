import { t } from '../../i18n/language.ts'
import { rtcSession } from '../rtc/rtc-session.ts'
import { runningBroadcasts, showError } from './broadcasts.ts'
import { publish } from './publish.ts'
import { stopAll } from './stop.ts'

const REPUBLISH_MIN_INTERVAL_MS = 60_000

let lastRepublishAt = Number.NEGATIVE_INFINITY

/**
 * The connection for pictures was lost, and the server has forgotten it. Own broadcasts go on over a new one, but not
 * again and again.
 */
export async function republishAfterTransportFailure(connectionId: string | null): Promise<void> {
  const running = runningBroadcasts()
  if (running.length === 0 || (connectionId !== null && connectionId !== running[0]!.connectionId)) return
  const now = performance.now()
  if (now - lastRepublishAt < REPUBLISH_MIN_INTERVAL_MS) return giveUp()
  lastRepublishAt = now

  for (const broadcast of running) Object.assign(broadcast, { serverBps: 0, requestedBps: 0, audioSsrc: 0 })
  rtcSession.bindMediaConnection(running[0]!.connectionId)
  rtcSession.localTrackCount = running.length
  try {
    // What is still being captured finds the new connection by itself.
    await publish(running.filter(({ source }) => source))
  } catch (error) {
    console.warn('[screen-share] re-publish after transport failure failed', error)
    giveUp()
  }
}

function giveUp(): void {
  stopAll()
  showError(t('screenShare.error.transportFailed'))
}
