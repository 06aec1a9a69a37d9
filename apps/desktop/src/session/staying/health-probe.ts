import { ViewReasonId } from '../../protocol/values.ts'
import { ownClientId } from '../clients/own-client.ts'
import type { SessionCore } from '../core.ts'
import { keptForConnection } from '../kept.ts'
import { endOwnStay } from '../leaving/own-leave.ts'
import type { Session } from '../session.ts'

const OWN_GETCONNECTIONINFO_TIMEOUT_LIMIT = 3
const CLIENTLIST_TIMEOUT_PROBE_LIMIT = 2
const COMMAND_PATH_PROBE_COOLDOWN_MS = 15_000
const COMMAND_PATH_PROBE_TIMEOUT_MS = 10_000
const COMMAND_PATH_PROBE_FAIL_LIMIT = 2

const NOTHING_NOTICED = { ownInfoTimeouts: 0, clientListTimeouts: 0, failedProbes: 0 }

const probesOf = keptForConnection(() => ({
  noticed: { ...NOTHING_NOTICED },
  isRunning: false,
  lastAt: -Infinity,
  linesAtLast: 0,
}))

/**
 * Tells a slow command path from a dead one. Commands that time out do not end a connection: the server is asked
 * for a sign of life first.
 */
export function noteControlCommandTimeout(session: SessionCore, commandName: string): void {
  if (session.model.state !== 'connected') return
  if (commandName === 'clientlist') {
    const { noticed } = probesOf(session)
    noticed.clientListTimeouts += 1
    if (noticed.clientListTimeouts < CLIENTLIST_TIMEOUT_PROBE_LIMIT) {
      const count = `${noticed.clientListTimeouts}/${CLIENTLIST_TIMEOUT_PROBE_LIMIT}`
      console.warn(`[connection] clientlist timed out (${count}) — deferring whoami probe`)
      return
    }
    noticed.clientListTimeouts = 0
  }
  void probeCommandPathHealth(session, commandName)
}

export function clearClientListTimeoutStreak(session: Session): void {
  probesOf(session).noticed.clientListTimeouts = 0
}

/** The same for the details of the own connection, which are asked for again and again. */
export function noteGetConnectionInfoTimeout(session: SessionCore, clientId: number): void {
  if (session.model.state !== 'connected' || !isOwn(session, clientId)) return
  const { noticed } = probesOf(session)
  noticed.ownInfoTimeouts += 1
  if (noticed.ownInfoTimeouts < OWN_GETCONNECTIONINFO_TIMEOUT_LIMIT) return
  noticed.ownInfoTimeouts = 0
  void probeCommandPathHealth(session, 'getconnectioninfo')
}

export function clearOwnGetConnectionInfoTimeoutStreak(session: Session, clientId: number): void {
  if (isOwn(session, clientId)) probesOf(session).noticed.ownInfoTimeouts = 0
}

const isOwn = ({ model }: Session, clientId: number) => clientId > 0 && clientId === ownClientId(model)

async function probeCommandPathHealth(session: SessionCore, reason: string): Promise<void> {
  const { model } = session
  const { client } = model
  const probes = probesOf(session)
  if (!client || model.state !== 'connected') return
  if (probes.isRunning || performance.now() - probes.lastAt < COMMAND_PATH_PROBE_COOLDOWN_MS) return
  probes.isRunning = true
  probes.lastAt = performance.now()
  const linesBefore = client.linesReceived()
  // Whatever the server has said since the last one makes up for its silence then.
  if (linesBefore > probes.linesAtLast) probes.noticed.failedProbes = 0
  probes.linesAtLast = linesBefore
  const signOfLife = await client
    .execCommand('whoami', {}, { timeoutMs: COMMAND_PATH_PROBE_TIMEOUT_MS })
    .then(
      () => 'whoami ok',
      // The answer waits behind all the news that came before it.
      () => client.linesReceived() > linesBefore && 'news still arrives',
    )
  // The probe has ended together with its connection.
  if (model.client !== client) return
  probes.isRunning = false
  if (signOfLife) {
    probes.noticed = { ...NOTHING_NOTICED }
    console.warn(
      `[connection] ${reason} timed out but ${signOfLife} — command path alive (UDP voice can still work); not forcing reconnect`,
    )
  } else noteFailedProbe(session, reason)
}

function noteFailedProbe(session: SessionCore, reason: string): void {
  const { noticed } = probesOf(session)
  noticed.failedProbes += 1
  if (noticed.failedProbes < COMMAND_PATH_PROBE_FAIL_LIMIT) {
    const count = `${noticed.failedProbes}/${COMMAND_PATH_PROBE_FAIL_LIMIT}`
    console.warn(
      `[connection] whoami probe failed after ${reason} (${count}) — keeping session (UDP voice may still work)`,
    )
    return
  }
  console.warn(
    `[connection] command path unresponsive after ${reason} (whoami probe failed) — connection lost / reconnect (UDP voice may still have worked)`,
  )
  endOwnStay(session, { reasonid: String(ViewReasonId.Timeout) })
}
