import type { NotifyRow } from '../../protocol/rows.ts'
import {
  CLIENT_TYPE_MUSIC_BOT,
  CLIENT_TYPE_QUERY,
  isDuradAroClient,
  looksLikeDuradAroProperties,
  resolveClientTypeFromParams,
} from '../clients/types.ts'
import type { SessionModel } from '../model/model.ts'
import type { Session } from '../session.ts'
import { requestTreeRebuild } from '../tree/rebuild.ts'

/** Notes what somebody is. Whoever was once known as a music bot stays one. */
export function markClientType(model: SessionModel, clientId: number, type: number): number {
  if (type === CLIENT_TYPE_QUERY) {
    model.queryClientIds.add(clientId)
    return type
  }
  const isMusicBot =
    type === CLIENT_TYPE_MUSIC_BOT ||
    model.musicClientIds.has(clientId) ||
    looksLikeDuradAroProperties(model.clientProperties.get(clientId) ?? {})
  if (!isMusicBot) return type
  model.musicClientIds.add(clientId)
  model.queryClientIds.delete(clientId)
  return CLIENT_TYPE_MUSIC_BOT
}

/** Answers whether the client is a music bot. Often only its details say so. */
export function promoteDuradAroFromDetails(session: Session, clientId: number, row: NotifyRow): boolean {
  const { model } = session
  if (isDuradAroClient(model, clientId)) return true
  const isMusicBot =
    resolveClientTypeFromParams(row) === CLIENT_TYPE_MUSIC_BOT || looksLikeDuradAroProperties(row)
  if (!isMusicBot) return false
  const type = markClientType(model, clientId, CLIENT_TYPE_MUSIC_BOT)
  const client = model.clientMap.get(clientId)
  if (client) {
    model.clientMap.set(clientId, { ...client, type })
    requestTreeRebuild(session)
  }
  return true
}
