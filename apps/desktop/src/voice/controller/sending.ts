import { isDeepStrictEqual } from 'node:util'
import type { Opening } from '@brondal/voice-engine/messages.ts'
import type { VoiceController } from './controller.ts'

/**
 * Opens and closes the way of the microphone to others. Null ends speech with the next block, whatever device is being
 * opened.
 */
export async function setSendEnabled(controller: VoiceController, opening: Opening | null): Promise<void> {
  const { engine } = controller
  if (!opening) {
    controller.opening = null
    engine.close_gate()
    return
  }
  const isOutdated = opening.decision !== engine.decision()
  // Whoever speaks already is not interrupted.
  if (isOutdated || isDeepStrictEqual(opening, controller.opening)) return
  controller.opening = opening
  await engine.open_gate(opening)
}

/** Another server closes it, too. */
export const isSendEnabled = ({ engine, opening }: VoiceController) => opening?.decision === engine.decision()
