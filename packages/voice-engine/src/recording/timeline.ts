import { BLOCK_FRAMES, type Block, CHANNELS, SAMPLE_RATE } from '../device.ts'

const FRAMES_PER_MS = SAMPLE_RATE / 1000
/** Sound cards never agree on a second. So much is corrected in pauses, where nobody hears it. */
const DRIFT_FRAMES = 50 * FRAMES_PER_MS
/** A device was away for as long. */
const GAP_FRAMES = 500 * FRAMES_PER_MS
const QUIET = 0.01

/**
 * Brings sounds of different clocks together, as they were at the time, and hands over each second of them as 16-bit
 * samples.
 */
export function createTimeline(now: () => number, handOver: (samples: Int16Array) => void) {
  /** The second that is handed over next, and the one after it. */
  const sum = new Float32Array(2 * SAMPLE_RATE * CHANNELS)
  // All positions count the frames since the beginning.
  let handedOver = 0
  let end = 0
  let beginningMs = now()

  function handOverNext(frames: number): void {
    const samples = sum.subarray(0, frames * CHANNELS)
    handOver(toPcm16(samples))
    sum.copyWithin(0, samples.length)
    sum.fill(0, sum.length - samples.length)
    handedOver += frames
  }

  return {
    /** Answers what takes the blocks of one device. */
    addTrack(): (block: Readonly<Block>) => void {
      let at = 0
      return (block) => {
        let due = Math.round((now() - beginningMs) * FRAMES_PER_MS)
        // The whole machine has slept: there is nothing to hear of that.
        if (due - end > 2 * GAP_FRAMES) {
          beginningMs += (due - end) / FRAMES_PER_MS
          due = end
        }
        const wrong = Math.abs(due - at)
        if (wrong > GAP_FRAMES || (wrong > DRIFT_FRAMES && isQuiet(block))) at = due
        at = Math.max(at, handedOver)

        while (at + BLOCK_FRAMES > handedOver + 2 * SAMPLE_RATE) handOverNext(SAMPLE_RATE)
        const from = (at - handedOver) * CHANNELS
        for (let index = 0; index < block.length; index += 1) sum[from + index]! += block[index]!
        at += BLOCK_FRAMES
        end = Math.max(end, at)
      }
    },

    /** Hands over what is left. */
    finish(): void {
      if (end > handedOver) handOverNext(end - handedOver)
    },
  }
}

const isQuiet = (block: Readonly<Block>) => block.every((sample) => Math.abs(sample) < QUIET)

function toPcm16(samples: Float32Array): Int16Array {
  const pcm = new Int16Array(samples.length)
  for (let at = 0; at < pcm.length; at += 1) {
    const sample = Math.max(-1, Math.min(1, samples[at]!))
    pcm[at] = sample < 0 ? sample * 32_768 : sample * 32_767
  }
  return pcm
}
