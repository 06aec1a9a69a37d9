import { BLOCK_FRAMES, SAMPLE_RATE } from '../device.ts'
import type { MicrophoneSettings } from '../messages.ts'
import { SpeechGate } from './speech-gate.ts'

const BLOCK_SECONDS = BLOCK_FRAMES / SAMPLE_RATE
/** Words end quietly, and the pauses between them are short. */
const VOLUME_HOLD_SECONDS = 0.5

type Settings = MicrophoneSettings['voiceActivation']

/** Tells speech from silence, by the level, by how likely it is speech, or by both. */
export function createVoiceActivation() {
  const speechGate = new SpeechGate()
  let volumeGate = new SpeechGate()
  let settings: Settings = null

  return {
    configure(next: Settings): void {
      if (next?.mode !== settings?.mode) speechGate.reset()
      if (next && next.threshold !== settings?.threshold) {
        volumeGate = new SpeechGate(next.threshold, next.threshold, VOLUME_HOLD_SECONDS)
      }
      settings = next
    },

    /** Whether somebody speaks in the next block. */
    update(level: number, speechProbability: number): boolean {
      if (!settings) return true
      const isLoud = settings.mode === 'automatic' || volumeGate.update(level, BLOCK_SECONDS)
      if (settings.mode === 'volume-gate') return isLoud
      if (isLoud) return speechGate.update(speechProbability, BLOCK_SECONDS)
      speechGate.reset()
      return false
    },

    reset(): void {
      speechGate.reset()
      volumeGate.reset()
    },
  }
}
