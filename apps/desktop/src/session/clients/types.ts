import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { SessionModel } from '../model/model.ts'
import { ownClientId } from './own-client.ts'

export const CLIENT_TYPE_QUERY = 1
export const CLIENT_TYPE_MUSIC_BOT = 4

/** People, query clients, music bots and type 5. Whatever else is connected has no voice and no place in the tree. */
export function isVisibleVoiceClient(type: number): boolean {
  return [0, CLIENT_TYPE_QUERY, CLIENT_TYPE_MUSIC_BOT, 5].includes(type)
}

export function resolveClientTypeFromParams(row: NotifyRow): number {
  const exact = parseInteger(row.client_type_exact, -1)
  const reported = parseInteger(row.client_type, 0)
  for (const type of [CLIENT_TYPE_MUSIC_BOT, CLIENT_TYPE_QUERY]) {
    if (exact === type || reported === type) return type
  }
  return [0, 3, 5].includes(exact) ? exact : reported
}

/** Some servers report their music bots as people: the playlist or the version gives them away. */
export function looksLikeDuradAroProperties(row: NotifyRow): boolean {
  if (row.client_playlist_id !== undefined && row.client_playlist_id !== '0') return true
  return /quorvtune|duradaro|(?<![a-z])music(?![a-z])/i.test(row.client_version ?? '')
}

export function isDuradAroClient({ musicClientIds, clientMap }: SessionModel, clientId: number): boolean {
  return musicClientIds.has(clientId) || clientMap.get(clientId)?.type === CLIENT_TYPE_MUSIC_BOT
}

/** Whether a music bot is loading or playing. */
export function isDuradAroActivelyPlaying({ type }: { type: number }, { player_state }: NotifyRow): boolean {
  return type === CLIENT_TYPE_MUSIC_BOT && (player_state === '1' || player_state === '2')
}

/** Whether the tree and the log show the client: query clients stay hidden. */
export function shouldShowClient({ queryClientIds }: SessionModel, clientId: number, type: number): boolean {
  return isVisibleVoiceClient(type) && type !== CLIENT_TYPE_QUERY && !queryClientIds.has(clientId)
}

/** Whether a row is about another client whom the tree and the log show. */
export function isSomebodyElse(model: SessionModel, row: NotifyRow): boolean {
  const clientId = parseInteger(row.clid, 0)
  const type = model.clientMap.get(clientId)?.type ?? resolveClientTypeFromParams(row)
  return clientId > 0 && clientId !== ownClientId(model) && shouldShowClient(model, clientId, type)
}
