import { t } from '../../i18n/language.ts'
import { rtcSession } from '../rtc/rtc-session.ts'
import { runningBroadcasts, showError } from './broadcasts.ts'
import { publish } from './publish.ts'
import { stopAll, stopBroadcast } from './stop.ts'

const REPUBLISH_MIN_INTERVAL_MS = 60_000
const LOOK_EVERY_MS = 1000
/** Whoever opens their computer later is not to be seen before they ask for it. */
const LONGEST_SLEEP_MS = 300_000

let lastRepublishAt = Number.NEGATIVE_INFINITY
let awakeAt = 0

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
  await publishAnew()
}

/** The server was lost, and the connection through it goes, too. What nobody has seen yet ends with it. */
export function interrupt(): void {
  const running = runningBroadcasts()
  for (const broadcast of running) Object.assign(broadcast, { isInterrupted: true, publishing: null })
  rtcSession.forceReset()
  const unseen = running.filter(({ isLive }) => !isLive)
  for (const broadcast of unseen) stopBroadcast(broadcast)
  if (unseen.length > 0) showError(t('screenShare.error.transportFailed'))
  keepConnection()
}

/** The server is back. In another channel, or on another server, people were never meant to see it. */
export async function resume(isSamePlace: boolean): Promise<void> {
  const interrupted = runningBroadcasts().filter(({ isInterrupted }) => isInterrupted)
  if (interrupted.length === 0) return
  if (!isSamePlace) return giveUp()
  for (const broadcast of interrupted) broadcast.isInterrupted = false
  await publishAnew()
}

/** Looks after own broadcasts until the returned function is called. */
export function watchSleep(): () => void {
  awakeAt = Date.now()
  const timer = setInterval(endAfterSleep, LOOK_EVERY_MS)
  return () => clearInterval(timer)
}

/** Other clocks than the time of day may stand still in a sleep. */
function endAfterSleep(): void {
  const sleptMs = Date.now() - awakeAt
  awakeAt += sleptMs
  if (sleptMs > LONGEST_SLEEP_MS) giveUp()
}

async function publishAnew(): Promise<void> {
  // The server may be back before the next look.
  endAfterSleep()
  const running = runningBroadcasts()
  for (const broadcast of running) Object.assign(broadcast, { serverBps: 0, requestedBps: 0, audioSsrc: 0 })
  keepConnection()
  try {
    // What is still being captured finds the new connection by itself.
    await publish(running.filter(({ source }) => source))
  } catch (error) {
    console.warn('[screen-share] publishing anew failed', error)
    giveUp()
  }
}

/** Meanwhile nobody takes it to another server. */
function keepConnection(): void {
  const running = runningBroadcasts()
  rtcSession.localTrackCount = running.length
  if (running[0]) rtcSession.bindMediaConnection(running[0].connectionId)
}

function giveUp(): void {
  stopAll()
  showError(t('screenShare.error.transportFailed'))
}
