/*
 * Answers how good a client's connection is, from a short-lived store for each session and client.
 * A fresh answer is returned at once, and otherwise all who ask share one running query. The
 * query's rows are merged and described together with what the session knows. Timeouts are
 * reported to the service and fall back to the last known answer, while other refusals reach the
 * caller.
 */
import type { ClientConnectionInfo } from '@brondal/shared/connection-info/records.ts'
import { commandErrorId, isCommandTimeoutError } from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { keptForClients } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'
import { describeClientConnection } from './describe-client.ts'

/** Several dialogs and the status bar ask every few seconds: the server is asked once for all of them. */
const FRESH_MS = 2_500

/**
 * One entry for each client. It is changed in place, so a running refresh and later callers see
 * the same object.
 */
type Kept = {
  info: ClientConnectionInfo | null
  takenAt: number
  pending?: Promise<ClientConnectionInfo | null>
}

const keptOf = keptForClients<Kept>()

/** How good somebody's connection is. Null for somebody who has left, or of whom nothing is known yet. */
export async function getClientConnectionInfo(
  session: Session,
  clientId: number,
): Promise<ClientConnectionInfo | null> {
  const { model } = session
  if (model.state !== 'connected' || !model.clientMap.has(clientId)) return null
  const all = keptOf(session)
  // Minus infinity makes the first age infinite, so a new entry is never taken for fresh.
  const kept = all.get(clientId) ?? { info: null, takenAt: Number.NEGATIVE_INFINITY }
  all.set(clientId, kept)
  if (performance.now() - kept.takenAt < FRESH_MS) return kept.info
  // Cleared after success and failure alike, so a rejection goes to those who were waiting and the
  // next caller asks again.
  kept.pending ??= refresh(session, clientId, kept).finally(() => {
    kept.pending = undefined
  })
  return kept.pending
}

async function refresh(session: Session, clientId: number, kept: Kept): Promise<ClientConnectionInfo | null> {
  const { service } = session
  try {
    const answer = await queryConnection(session, clientId)
    service.clearOwnGetConnectionInfoTimeoutStreak(clientId)
    const isAnswered = Object.keys(answer).some((field) => field.startsWith('connection_'))
    // An answer without connection fields keeps the known figures and counts as taken now, so the
    // server has peace for another 2.5 seconds. If nothing is known yet, the description is made
    // from the answer as it is.
    const info = (!isAnswered && kept.info) || describeClientConnection(session, clientId, answer)
    if (info) Object.assign(kept, { info, takenAt: performance.now() })
    return info
  } catch (error) {
    if (!isCommandTimeoutError(error)) throw error
    service.noteGetConnectionInfoTimeout(clientId)
    // The time stays as it was, so the next caller asks the server again instead of waiting.
    return kept.info
  }
}

/** Empty where the server has nothing to tell. */
async function queryConnection({ model, service }: Session, clientId: number): Promise<NotifyRow> {
  try {
    const rows = await service.execCommandCollectingNotifies(
      'getconnectioninfo',
      { clid: clientId },
      { notifications: ['notifyconnectioninfo'], timeoutMs: 5_000 },
    )
    // Rows about other clients are left out, and a row without a clid counts as ours. Where rows
    // share a field, the later one wins.
    return Object.assign({}, ...rows.filter(({ clid = clientId }) => Number(clid) === clientId))
  } catch (error) {
    // Once the connection is gone any failure counts as an empty answer. While connected, only the
    // two known refusals do.
    if (model.state === 'connected' && !isNothingToTell(error)) throw error
    return {}
  }
}

const NO_SUCH_CLIENT = 512
const NOT_MEASURED_YET = 1795

const isNothingToTell = (error: unknown) => [NO_SUCH_CLIENT, NOT_MEASURED_YET].includes(commandErrorId(error))
