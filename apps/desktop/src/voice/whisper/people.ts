import type { WhisperTarget } from '@brondal/shared/whisper/records.ts'
import { whisperServerKey } from '@brondal/shared/whisper/server-key.ts'
import type { Audience } from '@brondal/voice-engine/messages.ts'
import type { NativeProtocolClient } from '../../protocol/client.ts'
import type { Session } from '../../session/session.ts'

const MOST_CLIENT_ID = 65_535

/** Whom a whisper is for, by what lasts: after a reconnect their client ids belong to somebody else. */
export type WhisperPeople = {
  serverKey: string
  uids: string[]
  channelIds: number[]
  /** Those of whom we know the id alone, such as people out of view. It counts while the connection lasts. */
  strangers: number[]
  /** The connection on which they were chosen. */
  client: NativeProtocolClient | null
}

export type Whisper = {
  /** As people see it. */
  target: WhisperTarget
  people: WhisperPeople
  /** How many there are to be, found or not. */
  targetCount: number
  /** The tab on which it was chosen, where that was done for this once. */
  connectionId?: string
}

/** Remembers who has these ids on a server now. */
export function rememberPeople(
  session: Session | null,
  { clientIds = [], channelIds = [] }: Pick<WhisperTarget, 'clientIds' | 'channelIds'>,
): WhisperPeople {
  const valid = clientIds.filter((id) => Number.isInteger(id) && id > 0 && id <= MOST_CLIENT_ID)
  const uidOf = (clientId: number) => session?.model.clientMap.get(clientId)?.uid
  return {
    serverKey: whisperServerKey(session?.model.serverInfo),
    uids: valid.flatMap((clientId) => uidOf(clientId) || []),
    channelIds,
    strangers: valid.filter((id) => !uidOf(id)),
    client: session?.model.client ?? null,
  }
}

/** Where they are now. Null when nobody is found on this server. */
export function resolveWhisperHoldTargets(
  { model, service }: Session,
  { serverKey, uids, channelIds, strangers, client }: WhisperPeople,
): Exclude<Audience, 'channel'> | null {
  const isSameConnection = client !== null && client === model.client
  if (!isSameConnection && (!serverKey || serverKey !== whisperServerKey(model.serverInfo))) return null
  const wanted = new Set(uids)
  const isWanted = ({ id, uid }: { id: number; uid: string }) =>
    wanted.has(uid) && id !== service.ownClientId()
  // Whoever comes into view with a stranger's id may be somebody else.
  const stillStrangers = strangers.filter((id) => !model.clientMap.has(id))
  const found = {
    clientIds: [
      ...model.clientMap
        .values()
        .filter(isWanted)
        .map(({ id }) => id),
      ...(isSameConnection ? stillStrangers : []),
    ],
    channelIds: channelIds.filter((id) => Number.isSafeInteger(id) && model.channelMap.has(BigInt(id))),
  }
  return found.clientIds.length + found.channelIds.length > 0 ? found : null
}
