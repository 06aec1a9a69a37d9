import { rms } from '@brondal/shared/audio/level-scale.ts'
import { BLOCK_FRAMES, type Block, CHANNELS } from '../device.ts'

const BLOCK_MS = 10
const BLOCKS = 40
const LEAST_BLOCKS = 10
/** Between the first consonant and the rest of a word. */
const PAUSE_BLOCKS = 6
/** Beside what is always there, and in a room without any noise. */
const AUDIBLE_FACTOR = 1.5
const AUDIBLE = 0.001

/**
 * Words begin before they are loud enough. So what nobody has heard yet is kept, and goes out before them: the last
 * 100 ms, or more of a word that begins softly.
 */
export function createRunUp() {
  const blocks = Array.from({ length: BLOCKS }, () => ({
    sound: new Float32Array(BLOCK_FRAMES * CHANNELS),
    loudness: Infinity,
  }))
  let kept = 0

  /** How many blocks the word has by now. */
  function begun(): number {
    const audible = AUDIBLE + AUDIBLE_FACTOR * Math.min(...blocks.map(({ loudness }) => loudness))
    let count = LEAST_BLOCKS
    for (let ago = 1; ago <= Math.min(kept, count + PAUSE_BLOCKS); ago += 1) {
      if (blocks[BLOCKS - ago]!.loudness > audible) count = Math.max(count, ago + 1)
    }
    return Math.min(kept, count)
  }

  return {
    keep(block: Readonly<Block>): void {
      const oldest = blocks.shift()!
      oldest.sound.set(block)
      oldest.loudness = rms(block)
      blocks.push(oldest)
      kept = Math.min(BLOCKS, kept + 1)
    },
    /** The oldest first, and how long each was heard before the present block. */
    forEach(see: (block: Block, agoMs: number) => void): void {
      for (let ago = begun(); ago > 0; ago -= 1) see(blocks[BLOCKS - ago]!.sound, ago * BLOCK_MS)
    },
    forget(): void {
      kept = 0
    },
  }
}
