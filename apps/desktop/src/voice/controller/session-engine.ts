/*
 * Answers a session's questions about people from the current state of controller and engine,
 * without changing either.
 */
import { PlayerState } from '@brondal/voice-engine/messages.ts'
import type { VoiceEngine } from '../../session/model/voice-engine.ts'
import type { VoiceController } from './controller.ts'
import { describeRxStall } from './diagnostics.ts'
import { hasVoiceClient } from './players.ts'

/** What the bound server's session asks of the controller. */
export function sessionEngine(controller: VoiceController): VoiceEngine {
  // Both are taken once and have to stay the same objects; isOwnTalking is read from the
  // controller at each call.
  const { engine, people } = controller
  return {
    isContinuousTransmit: () => controller.isOwnTalking,
    isClientAudiblyTalking: (clientId) => !!people.get(clientId)?.isTalking,
    isClientBuffering: (clientId) => engine.get_state(clientId) === PlayerState.BUFFERING,
    isClientWhispering: (clientId) => !!people.get(clientId)?.isWhispering,
    // Somebody unknown gives undefined, which does not count as out of earshot.
    isOutOfEarshot: (clientId) => people.get(clientId)?.place.gain === 0,
    hasVoiceClient: (clientId) => hasVoiceClient(controller, clientId),
    describeRxStall: (...stall) => describeRxStall(controller, ...stall),
  }
}
