import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import type { OutgoingVoiceFrame } from '@brondal/shared/voice/records.ts'
import type { Audience } from '@brondal/voice-engine/messages.ts'
import type { NativeVoiceController } from './contract.ts'
import type { Speaking } from './speaking.ts'

/** Whether people speak, and to whom. Nothing of it is kept: each time it is found from what holds at that moment. */
export function createSendDecision({ connection, choices, service }: Speaking) {
  /** Null while nobody may hear the microphone. The shown tab decides, whichever window asks. */
  function desiredAudience(): Audience | null {
    if (connection.isAway() || !connection.getTransmitConnectionId()) return null
    if (service.isTestingMicrophone()) return null
    const waitsForKey = choices.pushToTalk && !service.isPttHeld() && !service.isWhispering()
    return waitsForKey ? null : service.speechAudience()
  }

  /** Whoever holds a key wants every sound to be heard. */
  const nativeVadShouldGate = () => choices.voiceActivation && !choices.pushToTalk && !service.isWhispering()

  /** Until the devices serve the right tab, they serve none. */
  function silence(controller: NativeVoiceController | null): void {
    void controller?.setSendEnabled(null)
    if (connection.isVoiceDeafened()) controller?.setDeafened(true)
  }

  /** Nothing may come between the number of the decision and the decision. */
  async function apply(controller: NativeVoiceController): Promise<void> {
    controller.setDeafened(connection.isVoiceDeafened())
    const decision = controller.sendDecision()
    const audience = desiredAudience()
    if (audience) controller.setVoiceActivation(nativeVadShouldGate())
    try {
      await controller.setSendEnabled(audience && { audience, decision })
    } catch (error) {
      service.microphoneFailed(errorMessage(error))
    }
  }

  return {
    desiredSendEnabled: () => desiredAudience() !== null,
    nativeVadShouldGate,

    async syncNativeSend(): Promise<void> {
      if (!service.isServingTab()) {
        silence(service.getSharedNativeVoice())
        if (!service.usesNativeVoice()) return
        await service.ensureNativeVoiceController()
      }
      const controller = service.getSharedNativeVoice()
      // Whoever has moved on meanwhile asks again.
      if (controller && service.isServingTab()) await apply(controller)
    },

    /** A frame that a page has encoded. */
    sendFrame(frame: OutgoingVoiceFrame): void {
      const audience = service.usesNativeVoice() ? null : desiredAudience()
      if (audience) service.sendVoiceFrame(frame, audience)
    },
  }
}
