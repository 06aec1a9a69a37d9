import type { PersistedAudioPreferences } from '@brondal/shared/audio/records.ts'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import { type AudioDevicePreferencesService, readAudioPreferences } from './audio-preferences.ts'
import type { Voice } from './contract.ts'
import type { DeviceControls } from './controller/restarts.ts'

type Needs = Pick<Voice, 'choices'> & { controller: DeviceControls }

/** What people have chosen, from one start to the next. `choices` begins as what the file holds. */
export function createVoicePreferences({ choices, controller }: Needs, file: AudioDevicePreferencesService) {
  function takeDevices(): void {
    controller.softSwitchDevices(choices).catch((error) => console.warn('[voice]', errorMessage(error)))
  }
  // They wait there for the engine.
  takeDevices()

  return {
    persistDevicePreferences() {
      choices.rnnoise = choices.noiseSuppressionStrength > 0
      const stored = file.get()
      const changed = { ...stored, ...choices }
      if (JSON.stringify(changed) !== JSON.stringify(stored)) file.patch(changed)
    },

    /** For the page, which remembers its own choices, too: without a file these are only the defaults. */
    getPersistedAudioPreferences: () => ({ ...file.get(), storedOnDisk: file.hasStoredPreferences() }),

    /**
     * Takes over what the page has merged at its start. How people speak stays for `setVoiceActivation`, which tells
     * everybody of it.
     */
    takeStartupPreferences(payload: PersistedAudioPreferences): void {
      const { voiceActivation, pushToTalk, activationThreshold } = choices
      const read = readAudioPreferences(payload, choices)
      Object.assign(choices, read, { voiceActivation, pushToTalk, activationThreshold })
      takeDevices()
    },
  }
}
