import { changeVisualState } from '../clients/visual-state.ts'
import type { SessionCore } from '../core.ts'
import type { SessionModel } from '../model/model.ts'
import { scheduleTalkingTreeRebuild } from '../tree/rebuild.ts'
import { createClientTimers } from './client-timers.ts'
import { emitOwnTalkingIfChanged } from './own-talking.ts'

const HANG_MS = 200

/**
 * One kind of lamp, for every client. Voices have gaps, and the report that one has ended may get lost: a lamp that
 * is held stays lit across short gaps, and is checked again and again until nothing is heard any more. The signal ends
 * the checks.
 */
export function createHeldLamp(
  session: SessionCore,
  lamp: 'talking' | 'whispering',
  isHeardNow: (model: SessionModel, clientId: number) => boolean,
  signal: AbortSignal,
) {
  const { model } = session
  /** When each held client was last heard. */
  const heardAt = new Map<number, number>()
  const checks = createClientTimers()
  const releases = createClientTimers()
  signal.addEventListener('abort', () => {
    checks.stopAll()
    releases.stopAll()
  })

  function setLit(clientId: number, isLit: boolean): void {
    // Voices come in 50 packets a second: most of them change nothing.
    if (!!model.clientVisualState.get(clientId)?.[lamp] === isLit) return
    changeVisualState(model, clientId, { [lamp]: isLit })
    emitOwnTalkingIfChanged(session)
    if (model.clientMap.has(clientId)) scheduleTalkingTreeRebuild(session, clientId)
  }

  function wasHeardRecently(clientId: number): boolean {
    return performance.now() - (heardAt.get(clientId) ?? -Infinity) < HANG_MS
  }

  function staysHeld(clientId: number): boolean {
    if (heardAt.has(clientId) && isHeardNow(model, clientId)) heardAt.set(clientId, performance.now())
    return wasHeardRecently(clientId)
  }

  function checkAgain(clientId: number): void {
    checks.start(clientId, HANG_MS, () => (staysHeld(clientId) ? checkAgain(clientId) : putOut(clientId)))
  }

  function letGo(clientId: number): void {
    heardAt.delete(clientId)
    checks.stop(clientId)
    releases.stop(clientId)
  }

  function putOut(clientId: number): void {
    letGo(clientId)
    setLit(clientId, false)
  }

  function release(clientId: number, delayMs: number, isStillActive = () => false): void {
    checks.stop(clientId)
    releases.start(clientId, delayMs, () => {
      if (staysHeld(clientId)) {
        checkAgain(clientId)
        return
      }
      letGo(clientId)
      if (!isStillActive()) setLit(clientId, false)
    })
  }

  return {
    isHeld: (clientId: number) => heardAt.has(clientId),
    wasHeardRecently,

    /** Lights the lamp until nothing is heard of the client any more. */
    hold(clientId: number, { isHeard }: { isHeard: boolean }) {
      if (isHeard || !heardAt.has(clientId)) heardAt.set(clientId, performance.now())
      releases.stop(clientId)
      setLit(clientId, true)
      if (!checks.isRunning(clientId)) checkAgain(clientId)
    },

    /** Lights the lamp for a moment. */
    flash(clientId: number, durationMs: number) {
      setLit(clientId, true)
      release(clientId, durationMs)
    },

    release,
    putOut,
  }
}
