import { rms } from '@brondal/shared/audio/level-scale.ts'
import { type Block, CHANNELS, SAMPLE_RATE } from '../device.ts'

const AUTO_GAIN_TARGET_RMS = 0.1
const AUTO_GAIN_MIN = 0.25
const AUTO_GAIN_MAX = 8
/** What is quieter is no speech, and says nothing about how loud somebody speaks. */
const NOISE_FLOOR_RMS = 0.003
const PEAK_CEILING = 0.95
const LEVEL_ATTACK_SECONDS = 0.15
const LEVEL_RELEASE_SECONDS = 1.5
const GAIN_RISE_SECONDS = 0.8

/** Makes quiet people louder and loud ones quieter. It becomes louder slowly, and quieter at once. */
export class AutoGainControl {
  #gain = 1
  /** How loud somebody speaks, smoothed. */
  #level = 0

  processInterleaved(block: Block): void {
    const frames = block.length / CHANNELS
    let peak = 0
    for (let at = 0; at < block.length; at += 1) peak = Math.max(peak, Math.abs(block[at]!))
    const ceiling = PEAK_CEILING / peak

    const from = Math.min(this.#gain, ceiling)
    const to = Math.min(this.#nextGain(rms(block), frames / SAMPLE_RATE), ceiling)
    this.#gain = to
    for (let frame = 0; frame < frames; frame += 1) {
      const gain = from + ((to - from) * (frame + 1)) / frames
      block[CHANNELS * frame]! *= gain
      block[CHANNELS * frame + 1]! *= gain
    }
  }

  reset(): void {
    this.#gain = 1
    this.#level = 0
  }

  #nextGain(loudness: number, seconds: number): number {
    if (loudness <= NOISE_FLOOR_RMS) return this.#gain
    if (this.#level === 0) this.#level = loudness
    const levelSeconds = loudness > this.#level ? LEVEL_ATTACK_SECONDS : LEVEL_RELEASE_SECONDS
    this.#level += (loudness - this.#level) * smoothing(levelSeconds, seconds)

    const target = Math.max(AUTO_GAIN_MIN, Math.min(AUTO_GAIN_MAX, AUTO_GAIN_TARGET_RMS / this.#level))
    if (target < this.#gain) return target
    return this.#gain + (target - this.#gain) * smoothing(GAIN_RISE_SECONDS, seconds)
  }
}

/** Which part of the way something goes within a block, when most of it takes so many seconds. */
const smoothing = (seconds: number, frameSeconds: number) => 1 - Math.exp(-frameSeconds / seconds)
