import { ViewReasonId } from '../protocol/values.ts'
import type { SessionCore, SessionPart } from './core.ts'

const OWN_GETCONNECTIONINFO_TIMEOUT_LIMIT = 3
const CLIENTLIST_TIMEOUT_PROBE_LIMIT = 2
const COMMAND_PATH_PROBE_COOLDOWN_MS = 15_000
const COMMAND_PATH_PROBE_TIMEOUT_MS = 10_000
const COMMAND_PATH_PROBE_FAIL_LIMIT = 2

const NOTHING_NOTICED = { ownInfoTimeouts: 0, clientListTimeouts: 0, failedProbes: 0 }

/**
 * Tells a slow command path from a dead one. Commands that time out do not end a connection: the server is asked
 * for a sign of life first.
 */
export function createHealthProbe({ model, service }: SessionCore) {
  let noticed = { ...NOTHING_NOTICED }
  let probing = false
  let lastProbeAt = 0

  async function probeCommandPathHealth(reason: string) {
    const { client } = model
    if (!client || model.state !== 'connected') return
    if (probing || Date.now() - lastProbeAt < COMMAND_PATH_PROBE_COOLDOWN_MS) return
    probing = true
    lastProbeAt = Date.now()
    const linesBefore = client.linesReceived()
    const signOfLife = await client
      .execCommand('whoami', {}, { timeoutMs: COMMAND_PATH_PROBE_TIMEOUT_MS })
      .then(
        () => 'whoami ok',
        // The answer waits behind all the news that came before it.
        () => client.linesReceived() > linesBefore && 'news still arrives',
      )
    // A reset has ended the probe together with its connection.
    if (model.client !== client) return
    probing = false
    if (signOfLife) {
      noticed = { ...NOTHING_NOTICED }
      console.warn(
        `[connection] ${reason} timed out but ${signOfLife} — command path alive (UDP voice can still work); not forcing reconnect`,
      )
    } else noteFailedProbe(reason)
  }

  function noteFailedProbe(reason: string) {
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
    service.handleSelfServerLeave({ reasonid: String(ViewReasonId.Timeout) })
  }

  const isOwn = (clientId: number) => clientId > 0 && clientId === service.ownClientId()

  return {
    noteGetConnectionInfoTimeout(clientId) {
      if (model.state !== 'connected' || !isOwn(clientId)) return
      noticed.ownInfoTimeouts += 1
      if (noticed.ownInfoTimeouts < OWN_GETCONNECTIONINFO_TIMEOUT_LIMIT) return
      noticed.ownInfoTimeouts = 0
      void probeCommandPathHealth('getconnectioninfo')
    },
    clearOwnGetConnectionInfoTimeoutStreak(clientId) {
      if (isOwn(clientId)) noticed.ownInfoTimeouts = 0
    },

    noteControlCommandTimeout(commandName) {
      if (model.state !== 'connected') return
      if (commandName === 'clientlist') {
        noticed.clientListTimeouts += 1
        if (noticed.clientListTimeouts < CLIENTLIST_TIMEOUT_PROBE_LIMIT) {
          const count = `${noticed.clientListTimeouts}/${CLIENTLIST_TIMEOUT_PROBE_LIMIT}`
          console.warn(`[connection] clientlist timed out (${count}) — deferring whoami probe`)
          return
        }
        noticed.clientListTimeouts = 0
      }
      void probeCommandPathHealth(commandName)
    },
    clearClientListTimeoutStreak() {
      noticed.clientListTimeouts = 0
    },

    reset() {
      noticed = { ...NOTHING_NOTICED }
      probing = false
      lastProbeAt = 0
    },
  } satisfies SessionPart
}
