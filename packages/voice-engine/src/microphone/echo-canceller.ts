import { BLOCK_FRAMES, type Block, CHANNELS } from '../device.ts'
import type { SoundCore, Tap } from '../sound.ts'
import { createEchoFilter } from './echo-filter.ts'

/** A sound needs longer from the speakers back to the microphone. */
const LAG_BLOCKS = 3
const KEPT_BLOCKS = 16

/** Takes what the speakers play out of the microphone. */
export function createEchoCanceller({ taps }: Pick<SoundCore, 'taps'>) {
  let filter: ReturnType<typeof createEchoFilter> | null = null
  let played = createPlayedSound()

  return {
    setEnabled(isOn: boolean): void {
      if (isOn === (filter !== null)) return
      taps.delete(played)
      played = createPlayedSound()
      filter = isOn ? createEchoFilter() : null
      if (isOn) taps.add(played)
    },
    /** Whether what comes out is the block before. */
    isLate: () => filter !== null,
    process: (block: Block) => filter?.(block, played.next()),
  }
}

/** The microphone and the speakers have clocks of their own, and either may rest. */
function createPlayedSound(): Tap & { next(): Readonly<Float32Array> } {
  const blocks = Array.from({ length: KEPT_BLOCKS }, () => new Float32Array(BLOCK_FRAMES))
  let written = 0
  let read = 0

  return {
    hearSpeakers(block) {
      const mono = blocks[written % KEPT_BLOCKS]!
      for (let at = 0; at < BLOCK_FRAMES; at += 1) {
        mono[at] = (block[CHANNELS * at]! + block[CHANNELS * at + 1]!) / 2
      }
      written += 1
    },

    next() {
      const lag = written - read
      if (lag < 1 || lag > 2 * LAG_BLOCKS) read = Math.max(0, written - LAG_BLOCKS)
      read += 1
      return blocks[(read - 1) % KEPT_BLOCKS]!
    },
  }
}
