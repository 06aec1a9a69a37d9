import { isDeepStrictEqual } from 'node:util'
import type { ClientLocalAudio, StoredClientAudio } from '@brondal/shared/audio/records.ts'
import { whisperServerKey } from '@brondal/shared/whisper/server-key.ts'
import { isDuradAroClient } from '../session/clients/types.ts'
import { keptForTab } from '../session/kept.ts'
import type { Session } from '../session/session.ts'
import type { Hearing } from './server/hearing.ts'

export type ClientAudio = { volume: number; muted: boolean; latencyMs: number }
const UNCHANGED: ClientAudio = { volume: 100, muted: false, latencyMs: 100 }

/** How loud a plugin has made somebody. It is undone when the plugin ends. */
type PluginGain = { gain: number; owner?: string }

const BY_CLIENT_ID = 'clid:'
const SMALLEST_GAIN_CHANGE = 0.000_001

/** How people have set others on their side, and what plugins do beside it. The pages keep it from run to run. */
export function createClientAudio({ connection, broadcast, controller, service }: Hearing) {
  /** By server and unique id: client ids are given out again. */
  const chosen = new Map<string, ClientAudio>()
  /** Contacts who are silent on every server, by unique id, with the visits in which people listen to them after all. */
  let silenced = new Map<string, Set<string>>()
  /** By unique id: people come back with another number, and their number is given to others. */
  const gains = keptForTab(() => new Map<string, PluginGain>())

  function choose(key: string, { volume, muted, latencyMs }: ClientAudio): void {
    const audio = { muted, volume: between(0, volume, 400), latencyMs: between(80, latencyMs, 400) }
    if (isDeepStrictEqual(audio, UNCHANGED)) chosen.delete(key)
    else chosen.set(key, audio)
  }

  function audioOf(session: Session, clientId: number, uniqueId: string): ClientAudio {
    const audio = chosen.get(keyOf(session, clientId, uniqueId)) ?? UNCHANGED
    const isSilenced = silenced.get(uniqueId)?.has(visitOf(session, clientId)) === false
    return isSilenced ? { ...audio, muted: true } : audio
  }

  function applyClientAudio(session: Session, clientId: number, uniqueId: string): void {
    const audio = audioOf(session, clientId, uniqueId)
    const isMusicBot = isDuradAroClient(session.model, clientId)
    controller.setClientLocalAudio(clientId, { ...audio, isMusicBot })
    controller.setClientVolume(clientId, gains(session).get(uniqueId)?.gain ?? 1)
  }

  const heardSession = () => (service.isServingTab() ? service.servedSession() : null)

  function pushClientLocalAudio(): void {
    const session = heardSession()
    if (!session) return
    for (const { id, uid } of session.model.clientMap.values()) {
      if (controller.hasVoiceClient(id)) applyClientAudio(session, id, uid)
    }
  }

  function isTurnedOff(session: Session, clientId: number): boolean {
    const uniqueId = session.model.clientMap.get(clientId)?.uid ?? ''
    return audioOf(session, clientId, uniqueId).muted
  }

  /** The session is that of the tab which the asking page shows. */
  function setClientLocalAudio(request: ClientLocalAudio, session: Session | null): void {
    const { clientId, volume, muted, latencyMs } = request
    if (!session) return
    const uniqueId = request.uniqueId?.trim() || session.model.clientMap.get(clientId)?.uid || ''
    const key = keyOf(session, clientId, uniqueId, request.serverKey?.trim())
    const last = chosen.get(key) ?? UNCHANGED
    choose(key, {
      volume: volume ?? last.volume,
      muted: muted ?? last.muted,
      latencyMs: latencyMs ?? last.latencyMs,
    })
    if (muted) silenced.get(uniqueId)?.delete(visitOf(session, clientId))
    if (muted === false) silenced.get(uniqueId)?.add(visitOf(session, clientId))
    pushClientLocalAudio()
  }

  return {
    applyClientAudio,
    clientAudioOnServer({ model }: Session): ClientAudio[] {
      const onServer = `${whisperServerKey(model.serverInfo)}|`
      return [...chosen].flatMap(([key, audio]) => (key.startsWith(onServer) ? audio : []))
    },
    hasSilenced: () => silenced.size > 0,
    isTurnedOff,
    pushClientLocalAudio,
    dropUnresolvedClientLocalAudio(): void {
      for (const key of chosen.keys()) if (key.startsWith(BY_CLIENT_ID)) chosen.delete(key)
    },

    setClientLocalAudio,
    /** What was chosen in earlier runs is known before anybody is heard. */
    restoreClientAudio(stored: StoredClientAudio): void {
      for (const [serverKey, people] of Object.entries(stored))
        for (const [uniqueId, audio] of Object.entries(people)) choose(`${serverKey}|${uniqueId}`, audio)
      pushClientLocalAudio()
    },

    silenceContacts(uniqueIds: readonly string[]): void {
      silenced = new Map(uniqueIds.map((uniqueId) => [uniqueId, silenced.get(uniqueId) ?? new Set()]))
      pushClientLocalAudio()
    },

    /** The target is a tab, by its id, address or label. A gain of 1 changes nothing. */
    setPluginClientVolume(target: string, clientId: number, gain: number, owner?: string): void {
      const session = connection.pluginSession(target)
      const uniqueId = session.model.clientMap.get(clientId)?.uid
      if (!uniqueId || !Number.isFinite(gain)) return
      if (Math.abs(gain - 1) < SMALLEST_GAIN_CHANGE) gains(session).delete(uniqueId)
      else gains(session).set(uniqueId, { gain: Math.max(0, gain), owner })
      if (session === heardSession() && controller.hasVoiceClient(clientId))
        applyClientAudio(session, clientId, uniqueId)
    },
    /** It is the switch that people have, too: they see it, and turn it back. */
    setPluginClientMuted(target: string, clientId: number, muted: boolean): void {
      const session = connection.pluginSession(target)
      const { clientMap, serverInfo } = session.model
      const uniqueId = clientMap.get(clientId)?.uid
      if (!uniqueId || isTurnedOff(session, clientId) === muted) return
      setClientLocalAudio({ clientId, muted }, session)
      broadcast('voice.clientMuted', { serverUniqueId: serverInfo?.uniqueId ?? '', uniqueId, muted })
    },
    /** Everybody whom the plugin has made louder or quieter sounds as before. Answers how many they are. */
    forgetPluginVolumes(owner: string): number {
      let count = 0
      for (const { id } of connection.listConnections().connections) {
        const session = connection.trySession(id)
        const changed = session && gains(session)
        for (const [uniqueId, gain] of changed ?? []) {
          if (gain.owner === owner && changed?.delete(uniqueId)) count += 1
        }
      }
      if (count > 0) pushClientLocalAudio()
      return count
    },
    reapplyPluginClientAudio: pushClientLocalAudio,
  }
}

function keyOf(session: Session, clientId: number, uniqueId: string, serverKey = ''): string {
  const server = serverKey || whisperServerKey(session.model.serverInfo)
  return server && uniqueId ? `${server}|${uniqueId}` : `${BY_CLIENT_ID}${visitOf(session, clientId)}`
}

const visitOf = ({ connectionId }: Session, clientId: number) => `${connectionId}|${clientId}`

const between = (lowest: number, value: number, highest: number) => Math.max(lowest, Math.min(highest, value))
