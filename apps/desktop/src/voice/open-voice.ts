import type { AudioEngine } from '@brondal/voice-engine/engine.ts'
import { createVoiceController } from './controller/controller.ts'
import { followEngine } from './controller/follow-engine.ts'
import { followController, followTabs } from './events.ts'
import { takeDevices } from './preferences.ts'
import { createVoice, type Voice } from './voice.ts'

type Needs = Pick<Voice, 'connection' | 'broadcast'> & { engine: AudioEngine; settingsFolder: string }

/** Voice on the tabs, over an engine that begins when somebody first needs it. */
export function openVoice({ engine, ...needs }: Needs): Voice {
  const controller = createVoiceController(engine)
  followEngine(controller)
  const voice = createVoice({ ...needs, controller })
  takeDevices(voice)
  followController(voice)
  followTabs(voice)
  return voice
}
