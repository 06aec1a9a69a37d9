import { MPEGDecoder } from 'mpg123-decoder'
import { SAMPLE_RATE, type Sound } from '../sound.ts'
import { findFrame } from './frames.ts'
import { createReadAhead } from './read-ahead.ts'
import { createResampler } from './resampler.ts'

/** So little that other bots need not wait for it. */
const BYTES_AT_ONCE = 512
/** Enough to find the first frame. */
const BYTES_AT_FIRST = 4 * 1024
/** Far more than a frame takes. What is no sound at all must not hold up the others either. */
const MOST_PIECES_FOR_A_FRAME = 16

/** Plays what `read` brings, from wherever in a song that begins. */
export function createMp3Sound(read: () => Promise<Uint8Array | null>): Sound {
  const decoder = new MPEGDecoder({ enableGapless: false })
  const bytes = createReadAhead(read)
  let isReady = false
  let hasBegun = false
  let rate = SAMPLE_RATE
  let resample = createResampler(rate)
  let ready: Float32Array = new Float32Array()
  const opening = decoder.ready.then(() => {
    isReady = true
  })

  return {
    read(frame) {
      for (let pieces = 0; ready.length < frame.length; pieces += 1) {
        if (pieces === MOST_PIECES_FOR_A_FRAME) return 'waits'
        const next = isReady ? bytes.take(hasBegun ? BYTES_AT_ONCE : BYTES_AT_FIRST) : 'waits'
        if (next === 'waits') return 'waits'
        if (next === 'has ended') break
        ready = joined(ready, decode(next))
      }
      if (ready.length === 0) return 'has ended'
      const part = ready.subarray(0, frame.length)
      frame.set(part)
      frame.fill(0, part.length)
      ready = ready.subarray(part.length)
      return 'sounds'
    },
    close: () => void opening.then(() => decoder.free()),
  }

  function decode(piece: Uint8Array): Float32Array {
    // What comes before the first whole frame would only crackle.
    const whole = hasBegun ? piece : piece.subarray(findFrame(piece) ?? 0)
    hasBegun = true
    const { channelData, sampleRate } = silently(() => decoder.decode(whole))
    const [left = new Float32Array(), right = left] = channelData
    if (left.length === 0) return left
    if (sampleRate !== rate) {
      rate = sampleRate
      resample = createResampler(rate)
    }
    return resample(left.map((sample, at) => (sample + right[at]!) / 2))
  }
}

/** The decoder writes a line about every few bytes that it cannot read, and anybody may send it thousands a second. */
function silently<Result>(work: () => Result): Result {
  const { error } = console
  console.error = () => {}
  try {
    return work()
  } finally {
    console.error = error
  }
}

function joined(first: Float32Array, second: Float32Array): Float32Array {
  const both = new Float32Array(first.length + second.length)
  both.set(first)
  both.set(second, first.length)
  return both
}
