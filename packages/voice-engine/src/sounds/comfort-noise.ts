import { CHANNELS, SAMPLE_RATE } from '../device.ts'
import type { SoundCore, Source } from '../sound.ts'

/** How much of each sample is new. The less, the softer it sounds. */
const BRIGHTNESS = 0.2
/** How loud that is, before it is made as loud as people want it. */
const LOUDNESS = Math.sqrt(BRIGHTNESS / (2 - BRIGHTNESS) / 3)
const FADE = 1 / (0.1 * SAMPLE_RATE)

/** Silence on a line sounds as if it was dead. A soft noise fills it while nobody speaks. */
export function createComfortNoise({ speakers }: Pick<SoundCore, 'speakers'>) {
  let volume = 0
  let isListening = false
  let lastGain = 0
  let lastSample = 0

  const noise: Source = {
    mix(block) {
      const isSilent = speakers.size === 1
      const wanted = isListening && isSilent ? volume : 0
      let [gain, sample] = [lastGain, lastSample]
      for (let at = 0; at < block.length; at += CHANNELS) {
        gain += (wanted - gain) * FADE
        sample += BRIGHTNESS * (2 * Math.random() - 1 - sample)
        block[at]! += gain * sample
        block[at + 1]! += gain * sample
      }
      lastGain = gain
      lastSample = sample
      return isListening && volume > 0
    },
  }
  function follow(): void {
    if (isListening && volume > 0) speakers.add(noise)
  }

  return {
    /** Null is none. */
    setDecibels(decibels: number | null): void {
      volume = decibels === null ? 0 : 10 ** (decibels / 20) / LOUDNESS
      follow()
    },
    /** On a server, and not deafened. */
    setListening(isOn: boolean): void {
      isListening = isOn
      follow()
    },
  }
}
