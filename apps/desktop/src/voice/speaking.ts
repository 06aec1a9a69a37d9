import type { PersistedAudioPreferences } from '@brondal/shared/audio/records.ts'
import type { VoiceState } from '@brondal/shared/voice/records.ts'
import type { Session } from '../session/session.ts'
import type { Voice } from './contract.ts'
import type { Whisper } from './whisper/people.ts'

// What the files about speaking ask of each other, beside the contract, under the file whose factory answers it.

// served-tab.ts
type ServedTabOperations = {
  /** Of the tab that the sound devices are to serve. Null while that is not connected. */
  servedSession(): Session | null
  /** Whether they serve it already. */
  isServingTab(): boolean
}

// talk-mode.ts
type TalkModeOperations = {
  isPttHeld(): boolean
  setPttHeld(isHeld: boolean): void
  endPttDelay(): void
  releasePtt(): void
  setVoiceActivation(voiceActivation: boolean, threshold: number, pushToTalk: boolean): void
}

// test-silence.ts
type TestOperations = { isTestingMicrophone(): boolean }

// whisper/hold.ts
type WhisperOperations = {
  isWhispering(): boolean
  whisperState(): Pick<VoiceState, 'whisperTarget' | 'whisperHeld'>
  /** Without a list, it was begun with a click. */
  beginWhisperHold(whisper: Whisper, listId?: string): void
  endWhisperHold(listId?: string): void
}

// recording.ts
type RecordingOperations = {
  /** To whoever is heard now: others, or the same people after a new connect. */
  showRecording(): void
}

// preferences.ts
type PreferenceOperations = { takeStartupPreferences(merged: PersistedAudioPreferences): void }

// whereabouts.ts
type WhereaboutsOperations = {
  /** To be called every second while the devices serve that tab. */
  checkWhereabouts(session: Session): void
  /** It may still open by itself. */
  microphoneFailed(reason: string): void
}

// warnings.ts
type WarningOperations = {
  /** To be called while people talk to their channel, and whenever they may. */
  checkRightToTalk(session: Session): void
}

export type Speaking = Voice & {
  service: ServedTabOperations &
    TalkModeOperations &
    TestOperations &
    WhisperOperations &
    RecordingOperations &
    PreferenceOperations &
    WhereaboutsOperations &
    WarningOperations
}
