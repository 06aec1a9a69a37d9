import { audioLevelPercent, rms } from '@brondal/shared/audio/level-scale.ts'
import { BLOCK_FRAMES, type Block, CHANNELS } from '../devices/device.ts'
import type { MicrophoneSettings } from '../messages.ts'
import { AutoGainControl } from './auto-gain.ts'
import { RnnoiseSuppressor } from './noise-suppression.ts'
import { createVoiceActivation } from './voice-activation.ts'

type Settings = Pick<MicrophoneSettings, 'voiceActivation' | 'noiseSuppressionStrength' | 'autoGain'>

/** Makes of what the microphone hears what others are to hear: speech, without noise, and loud enough. */
export function createSpeechFilters() {
  const suppressor = new RnnoiseSuppressor()
  const activation = createVoiceActivation()
  const autoGain = new AutoGainControl()
  const before: Block = new Float32Array(BLOCK_FRAMES * CHANNELS)
  let settings: Settings = { voiceActivation: null, noiseSuppressionStrength: 0, autoGain: false }

  /** The beginning of a word is often in the block before the one that was loud enough. */
  function lookBack(block: Block): void {
    const isLate = settings.voiceActivation !== null && !suppressor.isLate()
    for (let at = 0; at < block.length; at += 1) {
      const now = block[at]!
      if (isLate) block[at] = before[at]!
      before[at] = now
    }
  }

  return {
    configure(next: Settings): void {
      const { voiceActivation, noiseSuppressionStrength } = next
      const detectsSpeech = voiceActivation !== null && voiceActivation.mode !== 'volume-gate'
      suppressor.setStrength(noiseSuppressionStrength)
      suppressor.setDetectSpeech(detectsSpeech)
      if (detectsSpeech || noiseSuppressionStrength > 0) suppressor.ensureReady()
      activation.configure(voiceActivation)
      if (next.autoGain !== settings.autoGain) autoGain.reset()
      settings = next
    },

    /** Answers whether it is to be sent. */
    process(block: Block): boolean {
      const level = audioLevelPercent(rms(block))
      suppressor.processInterleaved(block)
      // Without the library nobody shall be silenced.
      const isSpeech = activation.update(level, suppressor.isReady() ? suppressor.getSpeechProbability() : 1)
      lookBack(block)
      if (isSpeech && settings.autoGain) autoGain.processInterleaved(block)
      return isSpeech
    },

    /** What was heard until now is not for those who hear what comes next. */
    forget(): void {
      suppressor.forget()
      activation.reset()
      before.fill(0)
    },
  }
}
