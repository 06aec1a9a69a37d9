import { BLOCK_FRAMES, type Block, CHANNELS } from '../device.ts'
import { leaveOutPeriod } from '../players/periods.ts'

const BLOCK = BLOCK_FRAMES * CHANNELS
/** 400 ms. When more than half a second comes at once, listeners leave out nearly all of it. */
const MOST = 40 * BLOCK

/** What is too long for listeners begins faster, with periods of the voice left out. */
export function shorten(blocks: Block[]): Block[] {
  const sound = new Float32Array(blocks.length * BLOCK)
  if (sound.length <= MOST) return blocks
  for (const [index, block] of blocks.entries()) sound.set(block, index * BLOCK)

  let end = 0
  for (let at = 0; at < sound.length; at += 2 * BLOCK) {
    const frame = sound.subarray(at, at + 2 * BLOCK)
    const isTooLong = end + sound.length - at > MOST
    const length = isTooLong ? CHANNELS * leaveOutPeriod(frame, CHANNELS) : frame.length
    sound.copyWithin(end, at, at + length)
    end += length
  }

  const shorter: Block[] = []
  const begin = Math.max(end % BLOCK, end - MOST)
  for (let at = begin; at < end; at += BLOCK) shorter.push(sound.subarray(at, at + BLOCK))
  return shorter
}
