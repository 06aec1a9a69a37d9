import { isDuradAroClient } from '../clients/types.ts'
import type { SessionCore, SessionPart } from '../core.ts'
import { createClientTimers } from './client-timers.ts'

const CHECK_DELAY_MS = 2_000
const REPORT_EVERY_MS = 60_000

/** Notes in the log when the server says that somebody talks, and the voice engine plays nothing. */
export function createReceiveStallChecks({ model, service }: SessionCore) {
  const checks = createClientTimers()
  const reportedAt = new Map<number, number>()

  function shouldBeHeard(clientId: number): boolean {
    const isOther = clientId !== service.ownClientId() && !isDuradAroClient(model, clientId)
    return isOther && model.state === 'connected' && service.shouldShowTalkingIndicator(clientId)
  }

  function check(clientId: number, talkingSince: number): void {
    const now = Date.now()
    if (!shouldBeHeard(clientId) || now - (reportedAt.get(clientId) ?? -Infinity) < REPORT_EVERY_MS) return
    const line = model.nativeVoice?.describeRxStall(clientId, talkingSince)
    if (!line) return
    reportedAt.set(clientId, now)
    console.warn(line)
  }

  return {
    armRxStallCheck(clientId) {
      if (checks.isRunning(clientId) || !shouldBeHeard(clientId)) return
      const talkingSince = Date.now()
      checks.start(clientId, CHECK_DELAY_MS, () => check(clientId, talkingSince))
    },
    clearRxStallCheck: checks.stop,
    reset() {
      checks.stopAll()
      reportedAt.clear()
    },
  } satisfies SessionPart
}
