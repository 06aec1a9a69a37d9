import { createAudioEngine } from '@brondal/voice-engine/engine.ts'
import type { NativeVoiceController } from '../contract.ts'
import { countVoiceEvents } from '../statistics/counters.ts'
import { createLifecycle } from './lifecycle.ts'
import { createMicrophoneSettings } from './microphone-settings.ts'
import { createPlayers } from './players.ts'
import { createRecording } from './recording.ts'
import { createRestarts, type DeviceControls } from './restarts.ts'
import { createSending } from './sending.ts'
import { createSounds } from './sounds.ts'

type VoiceController = NativeVoiceController & DeviceControls

/** Everything that voice does in this process, over the one audio engine. It knows no server tab. */
export function createNativeVoiceController() {
  const engine = createAudioEngine()
  engine.on('counted', countVoiceEvents)
  const controller = {} as VoiceController
  const core = { engine, controller }
  const operations = {
    ...createLifecycle(core),
    ...createRestarts(core),
    ...createMicrophoneSettings(core),
    ...createSending(core),
    ...createPlayers(core),
    ...createSounds(core),
    ...createRecording(core),
  }
  return Object.assign(controller, operations)
}
