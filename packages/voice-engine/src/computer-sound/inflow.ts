import { BLOCK_FRAMES, type Block, CHANNELS } from '../device.ts'
import { stretch } from '../players/stretch.ts'

/** 100 ms. What comes in all at once after a hold-up is not heard late. */
const MOST_FRAMES = 10 * BLOCK_FRAMES
/** So much waits before the first is taken. */
const FIRST_FRAMES = 4 * BLOCK_FRAMES
/** So much should be left at the worst moment. */
const SPARE_FRAMES = 1.5 * BLOCK_FRAMES
const BLOCKS_A_CHECK = 100
/** More of 480 would be heard as another pitch. */
const MOST_STRETCHED_FRAMES = 2

/**
 * Where the samples of one program wait for their turn. They come by the clock of its device and go by that of the system:
 * what is too much or too little after each second is spread over the next one.
 */
export function createInflow() {
  const samples = new Float32Array(MOST_FRAMES * CHANNELS)
  const next: Block = new Float32Array(BLOCK_FRAMES * CHANNELS)
  let frames = 0
  let isFlowing = false
  let fewest = MOST_FRAMES
  let blocks = 0
  /** How many frames more than usual go into a block. */
  let extra = 0

  function drop(count: number): void {
    samples.copyWithin(0, count * CHANNELS, frames * CHANNELS)
    frames -= count
  }

  function check(): void {
    const surplus = Math.round((fewest - SPARE_FRAMES) / BLOCKS_A_CHECK)
    extra = Math.max(-MOST_STRETCHED_FRAMES, Math.min(surplus, MOST_STRETCHED_FRAMES))
    fewest = MOST_FRAMES
    blocks = 0
  }

  return {
    hear(block: Readonly<Block>): void {
      if (frames + BLOCK_FRAMES > MOST_FRAMES) drop(frames - FIRST_FRAMES + BLOCK_FRAMES)
      samples.set(block, frames * CHANNELS)
      frames += BLOCK_FRAMES
    },

    /** Adds the next 10 ms. */
    mix(block: Block): void {
      const taken = BLOCK_FRAMES + extra
      isFlowing = frames >= (isFlowing ? taken : FIRST_FRAMES)
      if (!isFlowing) return
      stretch(samples.subarray(0, taken * CHANNELS), taken, next, BLOCK_FRAMES)
      for (let at = 0; at < block.length; at += 1) block[at]! += next[at]!
      drop(taken)
      fewest = Math.min(fewest, frames)
      blocks += 1
      if (blocks === BLOCKS_A_CHECK) check()
    },
  }
}
export type Inflow = ReturnType<typeof createInflow>
