import { DEFAULT_VOICE_OPTIONS, type VoiceOptions } from '@brondal/shared/audio/voice-options.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { readSetting } from '../settings/settings.ts'

const NAMES = Object.keys(DEFAULT_VOICE_OPTIONS) as (keyof VoiceOptions)[]

/** After a change of one of them. The main process acts on them. */
export function applyVoiceOptions(): Promise<void> {
  const options = NAMES.map((name) => [name, readSetting(`brondal.settings.audio.${name}`)])
  return brondalInvoke('voice.setOptions', Object.fromEntries(options) as VoiceOptions)
}
