import type { PersistedAudioPreferences } from '@brondal/shared/audio/records.ts'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import { readAudioPreferences } from './audio-preferences.ts'
import { softSwitchDevices } from './controller/restarts.ts'
import type { Voice } from './voice.ts'

/** Stores what people have chosen, from one start to the next. */
export function persistDevicePreferences({ choices, file }: Voice): void {
  choices.rnnoise = choices.noiseSuppressionStrength > 0
  const stored = file.get()
  const changed = { ...stored, ...choices }
  if (JSON.stringify(changed) !== JSON.stringify(stored)) file.patch(changed)
}

/** For the page, which remembers its own choices, too: without a file these are only the defaults. */
export const getPersistedAudioPreferences = ({ file }: Voice) => ({
  ...file.get(),
  storedOnDisk: file.hasStoredPreferences(),
})

/**
 * Takes over what the page has merged at its start. How people speak stays for `setVoiceActivation`, which tells
 * everybody of it.
 */
export function takeStartupPreferences(voice: Voice, payload: PersistedAudioPreferences): void {
  const { choices } = voice
  const { voiceActivation, pushToTalk, activationThreshold } = choices
  const read = readAudioPreferences(payload, choices)
  Object.assign(choices, read, { voiceActivation, pushToTalk, activationThreshold })
  takeDevices(voice)
}

/** They wait there for the engine. */
export function takeDevices({ controller, choices }: Voice): void {
  softSwitchDevices(controller, choices).catch((error) => console.warn('[voice]', errorMessage(error)))
}
