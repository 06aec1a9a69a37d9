import { queryClientInfo } from '../../protocol/commands.ts'
import { keptForConnection } from '../../session/kept.ts'
import { createClientTimers } from '../../session/lamps/client-timers.ts'
import type { Session } from '../../session/session.ts'
import type { Hearing, PeopleOperations } from './hearing.ts'

const ASK_AGAIN_AFTER_MS = 10_000
/** Nobody tells when somebody out of view leaves, and their client id goes to somebody else. */
const STRANGERS_STAY_MS = 60_000

/**
 * Introduces people to the controller, which plays nobody else: those in the own channel before they say a word, others
 * once they are heard. First it is known how each of them should sound.
 */
export function createPeople({ controller, service }: Hearing): PeopleOperations {
  /** Those whom we hear and do not see. */
  const strangers = keptForConnection((_, signal) => {
    const farewells = createClientTimers()
    signal.addEventListener('abort', farewells.stopAll)
    return { farewells, askedAt: new Map<number, number>(), isAsking: false }
  })

  const isServed = ({ model }: Session) => model.nativeVoice === controller

  function introduce(session: Session, clientId: number, uniqueId: string): void {
    service.applyClientAudio(session, clientId, uniqueId)
    service.applyPlace(session, clientId)
    controller.ensureVoiceClient(clientId)
  }

  function introduceChannel(session: Session): void {
    const { clientMap, ownChannelId } = session.model
    for (const { id, uid, channelID } of clientMap.values()) {
      const isOther = id !== session.service.ownClientId()
      if (isOther && uid && channelID === ownChannelId) introduce(session, id, uid)
    }
  }

  function forget(session: Session, clientId: number): void {
    if (isServed(session)) controller.unregisterVoiceClient(clientId)
  }

  /** The server tells who it is. Whoever goes on talking is heard again and again: one question at a time is enough. */
  async function introduceStranger(session: Session, clientId: number): Promise<void> {
    const { client } = session.model
    const asking = strangers(session)
    const lastAskedAt = asking.askedAt.get(clientId) ?? -Infinity
    if (!client || asking.isAsking || Date.now() - lastAskedAt < ASK_AGAIN_AFTER_MS) return
    asking.isAsking = true
    asking.askedAt.set(clientId, Date.now())
    const answer = await queryClientInfo(client, clientId).catch(() => undefined)
    asking.isAsking = false

    const uniqueId = answer?.client_unique_identifier ?? ''
    const mayBeTurnedOff = !uniqueId && service.clientAudioOnServer(session).some(({ muted }) => muted)
    if (mayBeTurnedOff || !isServed(session) || client !== session.model.client) return
    introduce(session, clientId, uniqueId)
  }

  return {
    introduceChannel,

    clientChanged(session, clientId) {
      if (!isServed(session)) return
      if (clientId === session.service.ownClientId()) {
        introduceChannel(session)
        return
      }
      const { clientMap, ownChannelId } = session.model
      const { uid, channelID } = clientMap.get(clientId) ?? {}
      if (channelID !== undefined) strangers(session).farewells.stop(clientId)
      const isKnown = controller.hasVoiceClient(clientId)
      if (uid && (isKnown || channelID === ownChannelId)) introduce(session, clientId, uid)
    },
    clientLeft: forget,
    voiceHeard(session, clientId) {
      if (!isServed(session) || clientId === session.service.ownClientId()) return
      const client = session.model.clientMap.get(clientId)
      if (!client) {
        strangers(session).farewells.start(clientId, STRANGERS_STAY_MS, () => forget(session, clientId))
      }
      if (controller.hasVoiceClient(clientId)) return
      const isAnybodySet = service.hasSilenced() || service.clientAudioOnServer(session).length > 0
      if (client?.uid || !isAnybodySet) introduce(session, clientId, client?.uid ?? '')
      else void introduceStranger(session, clientId)
    },
  }
}
