import { SAMPLE_RATE } from '../sound.ts'

/** How many samples around each place count for it. */
const REACH = 8

/** Brings sound of at most 48,000 samples a second to exactly that many. */
export function createResampler(rate: number): (samples: Float32Array) => Float32Array {
  if (rate === SAMPLE_RATE) return (samples) => samples
  const shared = greatestDivisor(rate, SAMPLE_RATE)
  const [steps, phases] = [rate / shared, SAMPLE_RATE / shared]
  const weights = Array.from({ length: phases }, (_, phase) => weightsAt(phase / phases))
  let kept = new Float32Array(2 * REACH)
  let phase = 0

  return (samples) => {
    const data = new Float32Array(kept.length + samples.length)
    data.set(kept)
    data.set(samples, kept.length)
    const out = new Float32Array(Math.max(0, Math.ceil(((data.length - 2 * REACH) * phases - phase) / steps)))
    let at = 0
    for (let count = 0; count < out.length; count += 1) {
      const weight = weights[phase]!
      let sum = 0
      for (let tap = 0; tap < 2 * REACH; tap += 1) sum += data[at + tap]! * weight[tap]!
      out[count] = sum
      phase += steps
      at += Math.floor(phase / phases)
      phase %= phases
    }
    kept = data.slice(at)
    return out
  }
}

function weightsAt(fraction: number): Float32Array {
  const weights = Float32Array.from({ length: 2 * REACH }, (_, tap) => {
    const distance = tap - (REACH - 1) - fraction
    const turn = Math.PI * distance
    const window = Math.cos(turn / (2 * REACH)) ** 2
    return window * (turn === 0 ? 1 : Math.sin(turn) / turn)
  })
  const sum = weights.reduce((total, weight) => total + weight)
  return weights.map((weight) => weight / sum)
}

const greatestDivisor = (a: number, b: number): number => (b === 0 ? a : greatestDivisor(b, a % b))
