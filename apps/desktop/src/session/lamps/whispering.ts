import type { SessionCore, SessionPart } from '../core.ts'
import { createHeldLamp } from './held-lamp.ts'

const RELEASE_MS = 150

/** Who whispers to us. The own whisper lamp follows the user's own hold. */
export function createWhisperingLamps(core: SessionCore) {
  const { model } = core
  const isWhispering = (clientId: number) => !!model.nativeVoice?.isClientWhispering(clientId)
  const lamp = createHeldLamp(core, 'whispering', isWhispering)

  return {
    applyRemoteWhisperingOn: (clientId) => lamp.hold(clientId, { isHeard: true }),
    noteRemoteWhisperActivity(clientId) {
      const isHeard = isWhispering(clientId)
      if (isHeard || lamp.isHeld(clientId)) lamp.hold(clientId, { isHeard })
    },
    scheduleWhisperingRelease: (clientId, delayMs = RELEASE_MS) => lamp.release(clientId, delayMs),
    clearRemoteWhisperingVisual: lamp.putOut,
    reset: lamp.reset,
  } satisfies SessionPart
}
