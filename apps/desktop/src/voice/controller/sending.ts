import { isDeepStrictEqual } from 'node:util'
import type { Opening } from '@brondal/voice-engine/messages.ts'
import type { VoiceEngine } from '../../session/model/voice-engine.ts'
import type { ControllerCore, SendingOperations } from '../contract.ts'

/** Opens and closes the way of the microphone to others. */
export function createSending({
  engine,
}: ControllerCore): SendingOperations & Pick<VoiceEngine, 'isContinuousTransmit'> {
  let opened: Opening | null = null
  let isHeard = false
  engine.on('own_talking', (isTalking) => {
    isHeard = isTalking
  })

  /** Another server closes it, too. */
  const isOpen = () => opened?.decision === engine.decision()

  return {
    sendDecision: engine.decision,
    async setSendEnabled(opening) {
      if (!opening) {
        opened = null
        engine.close_gate()
        return
      }
      const isOutdated = opening.decision !== engine.decision()
      // Whoever speaks already is not interrupted.
      if (isOutdated || isDeepStrictEqual(opening, opened)) return
      opened = opening
      await engine.open_gate(opening)
    },
    isSendEnabled: isOpen,
    /** The engine knows what really leaves, so lamps have nothing to guess. */
    isContinuousTransmit: () => isHeard,
    setDeafened: engine.set_deafened,
  }
}
