import { ownClientId } from '../clients/own-client.ts'
import { isDuradAroClient } from '../clients/types.ts'
import { keptForConnection } from '../kept.ts'
import type { SessionModel } from '../model/model.ts'
import type { Session } from '../session.ts'
import { createClientTimers } from './client-timers.ts'
import { shouldShowTalkingIndicator } from './indicator.ts'

const CHECK_DELAY_MS = 2_000
const REPORT_EVERY_MS = 60_000

const checksOf = keptForConnection((_, signal) => {
  const timers = createClientTimers()
  signal.addEventListener('abort', timers.stopAll)
  return { timers, reportedAt: new Map<number, number>() }
})

/** Notes in the log when the server says that somebody talks, and the voice engine plays nothing. */
export function armRxStallCheck(session: Session, clientId: number): void {
  const { model } = session
  const { timers, reportedAt } = checksOf(session)
  if (timers.isRunning(clientId) || !shouldBeHeard(model, clientId)) return
  const talkingSince = performance.now()
  timers.start(clientId, CHECK_DELAY_MS, () => {
    const now = performance.now()
    if (!shouldBeHeard(model, clientId)) return
    if (now - (reportedAt.get(clientId) ?? -Infinity) < REPORT_EVERY_MS) return
    const line = model.nativeVoice?.describeRxStall(clientId, talkingSince)
    if (!line) return
    reportedAt.set(clientId, now)
    console.warn(line)
  })
}

export function clearRxStallCheck(session: Session, clientId: number): void {
  checksOf(session).timers.stop(clientId)
}

function shouldBeHeard(model: SessionModel, clientId: number): boolean {
  const isOther = clientId !== ownClientId(model) && !isDuradAroClient(model, clientId)
  return isOther && model.state === 'connected' && shouldShowTalkingIndicator(model, clientId)
}
