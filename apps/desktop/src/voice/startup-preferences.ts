import type { PersistedAudioPreferences } from '@brondal/shared/audio/records.ts'
import { takeStartupPreferences } from './preferences.ts'
import { ensureSharedNativeVoice } from './shared-voice.ts'
import { setVoiceActivation } from './talk-mode.ts'
import type { Voice } from './voice.ts'

/** The main window's page has merged what it remembers with what is stored. */
export async function applyStartupPreferences(
  voice: Voice,
  merged: PersistedAudioPreferences,
): Promise<void> {
  takeStartupPreferences(voice, merged)
  setVoiceActivation(voice, merged.voiceActivation, merged.activationThreshold, merged.pushToTalk)
  await ensureSharedNativeVoice(voice, { force: false })
}
