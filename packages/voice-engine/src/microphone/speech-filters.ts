import { audioLevelPercent, rms } from '@brondal/shared/audio/level-scale.ts'
import type { Block } from '../device.ts'
import type { MicrophoneSettings } from '../messages.ts'
import { AutoGainControl } from './auto-gain.ts'
import { RnnoiseSuppressor } from './noise-suppression.ts'
import { createRunUp } from './run-up.ts'
import { createVoiceActivation } from './voice-activation.ts'

type Settings = Pick<MicrophoneSettings, 'voiceActivation' | 'noiseSuppressionStrength' | 'autoGain'>

/** Makes of what the microphone hears what others are to hear: speech, without noise, and loud enough. */
export function createSpeechFilters() {
  const suppressor = new RnnoiseSuppressor()
  const activation = createVoiceActivation()
  const autoGain = new AutoGainControl()
  const runUp = createRunUp()
  let settings: Settings = { voiceActivation: null, noiseSuppressionStrength: 0, autoGain: false }

  const adjustGain = (block: Block) => autoGain.processInterleaved(block)

  return {
    /** What nobody has heard yet of the time before. Whoever sends it, or does not want it, forgets it. */
    runUp,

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
      if (!isSpeech) runUp.keep(block)
      else if (settings.autoGain) {
        runUp.blocks().forEach(adjustGain)
        adjustGain(block)
      }
      return isSpeech
    },

    /** What was heard until now is not for those who hear what comes next. */
    forget(): void {
      suppressor.forget()
      activation.reset()
      runUp.forget()
    },
  }
}
