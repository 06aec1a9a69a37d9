import { queryClientInfo } from '../../protocol/commands.ts'
import { keptForConnection } from '../../session/kept.ts'
import { createClientTimers } from '../../session/lamps/client-timers.ts'
import type { Session } from '../../session/session.ts'
import { applyClientAudio, clientAudioOnServer } from '../client-audio.ts'
import {
  ensureVoiceClient,
  hasVoiceClient,
  setClientPlace,
  unregisterVoiceClient,
} from '../controller/players.ts'
import { placeFor, placesChanged } from '../places.ts'
import { notePrioritySpeaker } from '../priority-speakers.ts'
import type { Voice } from '../voice.ts'

// People are introduced to the controller, which plays nobody else: those in the own channel before they say a word,
// others once they are heard. First it is known how each of them should sound.

const ASK_AGAIN_AFTER_MS = 10_000
/** Nobody tells when somebody out of view leaves, and their client id goes to somebody else. */
const STRANGERS_STAY_MS = 60_000
/** A server can invent any number of them. */
const MOST_STRANGERS = 500

/** Those whom we hear and do not see. */
const strangersOn = keptForConnection((_, signal) => {
  const farewells = createClientTimers()
  signal.addEventListener('abort', farewells.stopAll)
  return { farewells, askedAt: new Map<number, number>(), isAsking: false }
})

export function introduceChannel(voice: Voice, session: Session): void {
  const { clientMap, ownChannelId } = session.model
  for (const { id, uid, channelID } of clientMap.values()) {
    const isOther = id !== session.service.ownClientId()
    if (isOther && uid && channelID === ownChannelId) introduce(voice, session, id, uid)
  }
}

/** Somebody is there, has moved, or is another one by now. */
export function clientChanged(voice: Voice, session: Session, clientId: number): void {
  if (session !== voice.served) return
  if (clientId === session.service.ownClientId()) {
    introduceChannel(voice, session)
    return
  }
  const { clientMap, ownChannelId } = session.model
  const { uid, channelID } = clientMap.get(clientId) ?? {}
  if (channelID !== undefined) strangersOn(session).farewells.stop(clientId)
  const isKnown = hasVoiceClient(voice.controller, clientId)
  if (uid && (isKnown || channelID === ownChannelId)) introduce(voice, session, clientId, uid)
}

export function clientLeft(voice: Voice, session: Session, clientId: number): void {
  if (session !== voice.served) return
  unregisterVoiceClient(voice.controller, clientId)
  if (notePrioritySpeaker(session, clientId, false)) placesChanged(voice)
}

export function voiceHeard(voice: Voice, session: Session, clientId: number): void {
  if (session !== voice.served || clientId === session.service.ownClientId()) return
  const client = session.model.clientMap.get(clientId)
  if (!client) {
    const { farewells } = strangersOn(session)
    if (farewells.count() >= MOST_STRANGERS && !farewells.isRunning(clientId)) return
    farewells.start(clientId, STRANGERS_STAY_MS, () => clientLeft(voice, session, clientId))
  }
  if (hasVoiceClient(voice.controller, clientId)) return
  const isAnybodySet = voice.silenced.size > 0 || clientAudioOnServer(voice, session).length > 0
  if (client?.uid || !isAnybodySet) introduce(voice, session, clientId, client?.uid ?? '')
  else void introduceStranger(voice, session, clientId)
}

/** The server tells who it is. Whoever goes on talking is heard again and again: one question at a time is enough. */
async function introduceStranger(voice: Voice, session: Session, clientId: number): Promise<void> {
  const { client } = session.model
  const asking = strangersOn(session)
  const lastAskedAt = asking.askedAt.get(clientId) ?? -Infinity
  if (!client || asking.isAsking || performance.now() - lastAskedAt < ASK_AGAIN_AFTER_MS) return
  asking.isAsking = true
  asking.askedAt.set(clientId, performance.now())
  const answer = await queryClientInfo(client, clientId).catch(() => undefined)
  asking.isAsking = false

  const uniqueId = answer?.client_unique_identifier ?? ''
  const mayBeTurnedOff = !uniqueId && clientAudioOnServer(voice, session).some(({ muted }) => muted)
  if (mayBeTurnedOff || session !== voice.served || client !== session.model.client) return
  introduce(voice, session, clientId, uniqueId)
}

function introduce(voice: Voice, session: Session, clientId: number, uniqueId: string): void {
  const { controller } = voice
  applyClientAudio(voice, session, clientId, uniqueId)
  setClientPlace(controller, clientId, placeFor(voice, session, clientId))
  ensureVoiceClient(controller, clientId)
}
