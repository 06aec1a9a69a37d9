import { rms } from '@brondal/shared/audio/level-scale.ts'
import { BLOCK_FRAMES, type Block, CHANNELS } from '../device.ts'

/** Quiet people have said half a word before they are loud enough. */
const BLOCKS = 70
const LEAST_BLOCKS = 10
/** Between the first consonant and the rest of a word. */
const PAUSE_BLOCKS = 6
/** What was heard in all of them is always there. */
const ROOM_BLOCKS = 40
/** Beside that, and in a room without any noise. */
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
    const room = Math.min(...blocks.slice(-ROOM_BLOCKS).map(({ loudness }) => loudness))
    const audible = AUDIBLE + AUDIBLE_FACTOR * room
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
    /** The oldest first. */
    blocks: (): Block[] => blocks.slice(BLOCKS - begun()).map(({ sound }) => sound),
    forget(): void {
      kept = 0
    },
  }
}
