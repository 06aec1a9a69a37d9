import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import type { OutgoingVoiceFrame } from '@brondal/shared/voice/records.ts'
import type { Audience } from '@brondal/voice-engine/messages.ts'
import { isWhispering, speechAudience } from './audience.ts'
import { waitForSpeech } from './controller/microphone-settings.ts'
import { setSendEnabled } from './controller/sending.ts'
import { isServingTab, usesNativeVoice } from './served-tab.ts'
import { ensureNativeVoiceController } from './server/binding.ts'
import { sendVoiceFrame } from './server/page-voice.ts'
import { getSharedNativeVoice } from './shared-voice.ts'
import type { Voice } from './voice.ts'
import { microphoneFailed } from './whereabouts.ts'

// Whether people speak, and to whom. Nothing of it is kept: each time it is found from what holds at that moment.

/**
 * Decides anew whether the microphone sends, and to whom. Whoever changes something that this depends on calls it.
 * Silence takes effect before it returns; an opening may have to wait.
 */
export async function syncNativeSend(voice: Voice): Promise<void> {
  if (!isServingTab(voice)) {
    silence(voice)
    if (!usesNativeVoice(voice)) return
    await ensureNativeVoiceController(voice)
  }
  // Whoever has moved on meanwhile asks again.
  if (isServingTab(voice)) await apply(voice)
}

/** A frame that a page has encoded. */
export function sendFrame(voice: Voice, frame: OutgoingVoiceFrame): void {
  const audience = usesNativeVoice(voice) ? null : desiredAudience(voice)
  if (audience) sendVoiceFrame(voice, frame, audience)
}

/** Null while nobody may hear the microphone. The tab that people speak in decides, whichever they look at. */
function desiredAudience(voice: Voice): Audience | null {
  const { connection, choices, isPttHeld, testing } = voice
  if (!connection.getTransmitConnectionId()) return null
  // Whoever hears themselves in a test talks to nobody else meanwhile.
  if (testing.size > 0) return null
  const waitsForKey = choices.pushToTalk && !isPttHeld && !isWhispering(voice)
  return waitsForKey ? null : speechAudience(voice)
}

/** Whoever holds a key wants every sound to be heard. */
const nativeVadShouldGate = (voice: Voice) =>
  voice.choices.voiceActivation && !voice.choices.pushToTalk && !isWhispering(voice)

/** Until the devices serve the right tab, they serve none. */
function silence(voice: Voice): void {
  const controller = getSharedNativeVoice(voice)
  if (!controller) return
  void setSendEnabled(controller, null)
  if (voice.connection.isVoiceDeafened()) controller.engine.set_deafened(true)
}

/** Nothing may come between the number of the decision and the decision. */
async function apply(voice: Voice): Promise<void> {
  const { connection, controller } = voice
  controller.engine.set_deafened(connection.isVoiceDeafened())
  const decision = controller.engine.decision()
  const audience = desiredAudience(voice)
  if (audience) waitForSpeech(controller, nativeVadShouldGate(voice))
  try {
    await setSendEnabled(controller, audience && { audience, decision })
  } catch (error) {
    microphoneFailed(voice, errorMessage(error))
  }
}
