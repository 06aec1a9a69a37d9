import { BLOCK_FRAMES, type Block, CHANNELS } from '../device.ts'

const BLOCK_MS = 10
const BLOCKS = 10

/** Words begin before they are loud enough. So the last 100 ms that nobody has heard are kept, and go out before them. */
export function createRunUp() {
  const blocks: Block[] = Array.from({ length: BLOCKS }, () => new Float32Array(BLOCK_FRAMES * CHANNELS))
  let kept = 0

  return {
    keep(block: Readonly<Block>): void {
      const oldest = blocks.shift()!
      oldest.set(block)
      blocks.push(oldest)
      kept = Math.min(BLOCKS, kept + 1)
    },
    /** The oldest first, and how long each was heard before the present block. */
    forEach(see: (block: Block, agoMs: number) => void): void {
      for (let ago = kept; ago > 0; ago -= 1) see(blocks[BLOCKS - ago]!, ago * BLOCK_MS)
    },
    forget(): void {
      kept = 0
    },
  }
}
