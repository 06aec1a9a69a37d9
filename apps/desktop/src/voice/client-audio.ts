import { isDeepStrictEqual } from 'node:util'
import type { ClientLocalAudio, StoredClientAudio } from '@brondal/shared/audio/records.ts'
import { whisperServerKey } from '@brondal/shared/whisper/server-key.ts'
import { isDuradAroClient } from '../session/clients/types.ts'
import { keptForTab } from '../session/kept.ts'
import type { Session } from '../session/session.ts'
import {
  hasVoiceClient,
  setClientVolume,
  setClientLocalAudio as setPlayerAudio,
} from './controller/players.ts'
import { heardSession } from './served-tab.ts'
import type { ClientAudio, Voice } from './voice.ts'

// How people have set others on their side, and what plugins do beside it. The pages keep it from run to run.

const UNCHANGED: ClientAudio = { volume: 100, muted: false, latencyMs: 100 }

/** How loud a plugin has made somebody. It is undone when the plugin ends. */
type PluginGain = { gain: number; owner?: string }
/** By unique id: people come back with another number, and their number is given to others. */
const gainsOn = keptForTab(() => new Map<string, PluginGain>())

const BY_CLIENT_ID = 'clid:'
const SMALLEST_GAIN_CHANGE = 0.000_001

/** The session is that of the tab which the asking page shows. */
export function setClientLocalAudio(voice: Voice, request: ClientLocalAudio, session: Session | null): void {
  const { clientId, volume, muted, latencyMs } = request
  if (!session) return
  const { clientAudio, silenced } = voice
  const uniqueId = request.uniqueId?.trim() || session.model.clientMap.get(clientId)?.uid || ''
  const key = keyOf(session, clientId, uniqueId, request.serverKey?.trim())
  const last = clientAudio.get(key) ?? UNCHANGED
  choose(voice, key, {
    volume: volume ?? last.volume,
    muted: muted ?? last.muted,
    latencyMs: latencyMs ?? last.latencyMs,
  })
  if (muted) silenced.get(uniqueId)?.delete(visitOf(session, clientId))
  if (muted === false) silenced.get(uniqueId)?.add(visitOf(session, clientId))
  pushClientLocalAudio(voice)
}

/** What was chosen in earlier runs is known before anybody is heard. */
export function restoreClientAudio(voice: Voice, stored: StoredClientAudio): void {
  for (const [serverKey, people] of Object.entries(stored))
    for (const [uniqueId, audio] of Object.entries(people)) choose(voice, `${serverKey}|${uniqueId}`, audio)
  pushClientLocalAudio(voice)
}

export function silenceContacts(voice: Voice, uniqueIds: readonly string[]): void {
  const { silenced } = voice
  voice.silenced = new Map(uniqueIds.map((uniqueId) => [uniqueId, silenced.get(uniqueId) ?? new Set()]))
  pushClientLocalAudio(voice)
}

/** Tells the controller how people should sound, as stored for the server of the tab that it serves. */
export function pushClientLocalAudio(voice: Voice): void {
  const session = heardSession(voice)
  if (!session) return
  for (const { id, uid } of session.model.clientMap.values()) {
    if (hasVoiceClient(voice.controller, id)) applyClientAudio(voice, session, id, uid)
  }
}

/** Tells the controller how one person should sound, before it introduces them. */
export function applyClientAudio(voice: Voice, session: Session, clientId: number, uniqueId: string): void {
  const { controller } = voice
  const audio = audioOf(voice, session, clientId, uniqueId)
  const isMusicBot = isDuradAroClient(session.model, clientId)
  setPlayerAudio(controller, clientId, { ...audio, isMusicBot })
  setClientVolume(controller, clientId, gainsOn(session).get(uniqueId)?.gain ?? 1)
}

export function isTurnedOff(voice: Voice, session: Session, clientId: number): boolean {
  const uniqueId = session.model.clientMap.get(clientId)?.uid ?? ''
  return audioOf(voice, session, clientId, uniqueId).muted
}

/** All that people have set on this server, whether or not it is about somebody who is there. */
export function clientAudioOnServer({ clientAudio }: Voice, { model }: Session): ClientAudio[] {
  const onServer = `${whisperServerKey(model.serverInfo)}|`
  return [...clientAudio].flatMap(([key, audio]) => (key.startsWith(onServer) ? audio : []))
}

/** Forgets what was stored by client id alone: ids are given out again. */
export function dropUnresolvedClientLocalAudio({ clientAudio }: Voice): void {
  for (const key of clientAudio.keys()) if (key.startsWith(BY_CLIENT_ID)) clientAudio.delete(key)
}

/** The target is a tab, by its id, address or label. A gain of 1 changes nothing. */
export function setPluginClientVolume(
  voice: Voice,
  target: string,
  clientId: number,
  gain: number,
  owner?: string,
): void {
  const session = voice.connection.pluginSession(target)
  const uniqueId = session.model.clientMap.get(clientId)?.uid
  if (!uniqueId || !Number.isFinite(gain)) return
  if (Math.abs(gain - 1) < SMALLEST_GAIN_CHANGE) gainsOn(session).delete(uniqueId)
  else gainsOn(session).set(uniqueId, { gain: Math.max(0, gain), owner })
  if (session === heardSession(voice) && hasVoiceClient(voice.controller, clientId))
    applyClientAudio(voice, session, clientId, uniqueId)
}

/** It is the switch that people have, too: they see it, and turn it back. */
export function setPluginClientMuted(voice: Voice, target: string, clientId: number, muted: boolean): void {
  const session = voice.connection.pluginSession(target)
  const { clientMap, serverInfo } = session.model
  const uniqueId = clientMap.get(clientId)?.uid
  if (!uniqueId || isTurnedOff(voice, session, clientId) === muted) return
  setClientLocalAudio(voice, { clientId, muted }, session)
  voice.broadcast('voice.clientMuted', { serverUniqueId: serverInfo?.uniqueId ?? '', uniqueId, muted })
}

/** Everybody whom the plugin has made louder or quieter sounds as before. Answers how many they are. */
export function forgetPluginVolumes(voice: Voice, owner: string): number {
  const { connection } = voice
  let count = 0
  for (const { id } of connection.listConnections().connections) {
    const session = connection.trySession(id)
    const changed = session && gainsOn(session)
    for (const [uniqueId, gain] of changed ?? []) {
      if (gain.owner === owner && changed?.delete(uniqueId)) count += 1
    }
  }
  if (count > 0) pushClientLocalAudio(voice)
  return count
}

function choose({ clientAudio }: Voice, key: string, { volume, muted, latencyMs }: ClientAudio): void {
  const audio = { muted, volume: between(0, volume, 400), latencyMs: between(80, latencyMs, 400) }
  if (isDeepStrictEqual(audio, UNCHANGED)) clientAudio.delete(key)
  else clientAudio.set(key, audio)
}

function audioOf(
  { clientAudio, silenced }: Voice,
  session: Session,
  clientId: number,
  uniqueId: string,
): ClientAudio {
  const audio = clientAudio.get(keyOf(session, clientId, uniqueId)) ?? UNCHANGED
  const isSilenced = silenced.get(uniqueId)?.has(visitOf(session, clientId)) === false
  return isSilenced ? { ...audio, muted: true } : audio
}

function keyOf(session: Session, clientId: number, uniqueId: string, serverKey = ''): string {
  const server = serverKey || whisperServerKey(session.model.serverInfo)
  return server && uniqueId ? `${server}|${uniqueId}` : `${BY_CLIENT_ID}${visitOf(session, clientId)}`
}

const visitOf = ({ connectionId }: Session, clientId: number) => `${connectionId}|${clientId}`

const between = (lowest: number, value: number, highest: number) => Math.max(lowest, Math.min(highest, value))
