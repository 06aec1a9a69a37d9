import { CHANNELS } from '../device.ts'
import { FRAME_SAMPLES } from './decoder.ts'

/** The periods of voices, from a child's to a low one's, in samples of one side. */
const SHORTEST = 120
const LONGEST = 700
/** 5 ms. Two periods are alike when so much of them is. */
const COMPARED = 240
/** One sample in four tells where to look closer. */
const COARSE = 4
/** What does not come again, such as a hiss, has no period. */
const LEAST_LIKENESS = 0.7
/** A millisecond. */
const SMOOTHED = 48

/** Room for what `repeatPeriod` makes. */
export const MAX_REPEATED_SAMPLES = (FRAME_SAMPLES + LONGEST) * CHANNELS

// A voice repeats itself a hundred times a second and more. With one period less or more it sounds the same, and is over
// sooner or later.

/** Leaves one period out of a frame. Answers how many samples each side has left. */
export function leaveOutPeriod(frame: Float32Array, channels: number): number {
  const length = frame.length / channels
  const period = findPeriod(frame, channels, 0, 1)
  if (period === 0) return length
  const skipped = period * channels
  const faded = COMPARED * channels
  for (let at = 0; at < faded; at += 1) frame[at]! += (frame[at + skipped]! - frame[at]!) * (at / faded)
  frame.copyWithin(faded, faded + skipped)
  return length - period
}

/**
 * Puts into `samples` what may follow them while nothing else is there: their last period again and again, for a frame
 * or a little more. What comes next fits to its end. Answers how many samples each side has, or 0.
 */
export function repeatPeriod(samples: Float32Array, length: number, channels: number): number {
  const period = findPeriod(samples, channels, length - COMPARED, -1)
  if (period === 0) return 0
  const begin = (length - period) * channels
  const end = length * channels
  for (let side = 0; side < channels; side += 1) {
    const step = samples[end - channels + side]! - samples[begin - channels + side]!
    for (let at = 0; at < SMOOTHED; at += 1)
      samples[begin + at * channels + side]! += step * (1 - at / SMOOTHED)
  }
  samples.copyWithin(0, begin, end)
  const times = Math.ceil(FRAME_SAMPLES / period)
  for (let time = 1; time < times; time += 1)
    samples.copyWithin(time * period * channels, 0, period * channels)
  return times * period
}

/** After how many samples, or before how many, those at a place come again. 0 when they don't. */
function findPeriod(samples: Float32Array, channels: number, at: number, direction: 1 | -1): number {
  const room = (direction === 1 ? samples.length / channels - COMPARED : at) - COARSE
  const find = (from: number, to: number, step: number) => {
    let found = 0
    let most = LEAST_LIKENESS
    for (let period = from; period <= to; period += step) {
      const likeness = compare(samples, at * channels, (at + direction * period) * channels, step * channels)
      if (likeness > most) [found, most] = [period, likeness]
    }
    return found
  }
  const about = find(SHORTEST, Math.min(LONGEST, room), COARSE)
  return about && (find(about - COARSE, about + COARSE, 1) || about)

  function compare(of: Float32Array, one: number, other: number, step: number): number {
    let [common, loudness, otherLoudness] = [0, 0, 0]
    for (let index = 0; index < COMPARED * channels; index += step) {
      const [here, there] = [of[one + index]!, of[other + index]!]
      common += here * there
      loudness += here * here
      otherLoudness += there * there
    }
    return common / Math.sqrt(loudness * otherLoudness)
  }
}
