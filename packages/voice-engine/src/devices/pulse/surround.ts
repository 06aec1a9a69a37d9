import type { MonoSoundMode } from '@brondal/shared/audio/voice-options.ts'
import { BLOCK_FRAMES, type Block, CHANNELS } from '../../device.ts'

/** Where a speaker stands, by the library's numbers. */
const [FRONT_LEFT, FRONT_RIGHT, FRONT_CENTER, SUBWOOFER] = [1, 2, 3, 7]

/**
 * Plays voices in the centre or on all speakers, and everything else in front. Null where there are no such speakers, or
 * people want none of it: then the sound server does what it does for all programs.
 */
export function createSurround(positions: readonly number[], mode: MonoSoundMode) {
  const playsVoices = positions.map((position) =>
    mode === 'center' ? position === FRONT_CENTER : position !== SUBWOOFER,
  )
  if (mode === 'stereo' || positions.length <= CHANNELS || !playsVoices.includes(true)) return null
  const voices: Block = new Float32Array(BLOCK_FRAMES * CHANNELS)
  const samples = new Float32Array(BLOCK_FRAMES * positions.length)

  return {
    positions,
    /** To be filled before each block is spread. */
    voices,
    spread(block: Readonly<Block>): Float32Array {
      positions.forEach((position, channel) => {
        const side = position === FRONT_LEFT ? 0 : position === FRONT_RIGHT ? 1 : null
        const voiceGain = playsVoices[channel] ? 1 : 0
        for (let frame = 0; frame < BLOCK_FRAMES; frame += 1) {
          const sound = side === null ? 0 : block[CHANNELS * frame + side]!
          samples[positions.length * frame + channel] = sound + voiceGain * voices[CHANNELS * frame]!
        }
      })
      return samples
    },
  }
}
export type Surround = ReturnType<typeof createSurround>
