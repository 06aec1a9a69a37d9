import type { WhisperTarget } from '@brondal/shared/whisper/records.ts'
import { whisperServerKey } from '@brondal/shared/whisper/server-key.ts'
import type { Audience } from '@brondal/voice-engine/messages.ts'
import type { Session } from '../session/session.ts'
import { servedSession } from './served-tab.ts'
import type { Voice, Whisper, WhisperPeople } from './voice.ts'

const MOST_CLIENT_ID = 65_535

/**
 * Whom speech is for. Whom a held whisper reaches is found anew whenever somebody asks. Null while it finds none of its
 * people: then speech is for nobody.
 */
export function speechAudience(voice: Voice): Audience | null {
  const { held, isRefused, keyDown } = voice.whisper
  if (!held) return keyDown ? null : 'channel'
  return isRefused ? null : findWhispered(voice, held)
}

export const isWhispering = ({ whisper }: Voice) => whisper.held !== null

/** On the server that people speak on. */
export function findWhispered(voice: Voice, { people }: Whisper) {
  const session = servedSession(voice)
  return session && resolveWhisperHoldTargets(session, people)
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
function resolveWhisperHoldTargets(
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
