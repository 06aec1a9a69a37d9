import { join } from 'node:path'
import type { Application } from '../application/application.ts'
import { keptForApplication } from '../application/kept.ts'
import { StoredPreferences } from '../settings/stored-preferences.ts'
import type { TabSound } from './microphone.ts'

type StoredSound = { inputMuted?: boolean; outputMuted?: boolean; micMutedBeforeDeafen?: boolean }

const fileOf = keptForApplication(
  ({ settingsFolder }) => new StoredPreferences<StoredSound>(join(settingsFolder, 'audio-prefs.json'), {}),
)

/** How the first tab begins. Who hears nothing does not speak either, and the microphone may have been muted before. */
export function readSound(application: Application): TabSound {
  const { inputMuted, outputMuted, micMutedBeforeDeafen } = fileOf(application).get()
  const isMuted = inputMuted === true
  const isDeafened = outputMuted === true
  return { isMuted: isDeafened ? (micMutedBeforeDeafen ?? isMuted) : isMuted, isDeafened }
}

export function keepSound(application: Application, { isMuted, isDeafened }: TabSound): void {
  fileOf(application).patch({
    inputMuted: isMuted || isDeafened,
    outputMuted: isDeafened,
    micMutedBeforeDeafen: isMuted && isDeafened,
  })
}
