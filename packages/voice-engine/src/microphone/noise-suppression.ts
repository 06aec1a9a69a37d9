import type { Rnnoise } from '@echogarden/rnnoise-wasm'
import { type Block, CHANNELS } from '../device.ts'

const RNNOISE_FRAME = 480
/** The library counts in samples of 16 bits. */
const PCM_SCALE = 32_768
/** So long it still hears a voice that has ended. */
const FORGETFUL_FRAMES = 4

type Library = Rnnoise & { state: number; frameAt: number }

/**
 * Takes noise out of speech, and tells how likely it is speech at all. With less than full strength a part of the noise
 * stays, which sounds more natural.
 */
export class RnnoiseSuppressor {
  #library: Library | null = null
  #loading: Promise<boolean> | undefined
  #strength = 0
  #detectSpeech = false
  #speechProbability = 0
  #isForgetful = true
  /** The library answers each block with the one before. This is how that was. */
  #before = new Float32Array(RNNOISE_FRAME)
  #now = new Float32Array(RNNOISE_FRAME)

  /** From 0, which is off, to 100. */
  setStrength(percent: number): void {
    this.#strength = percent
  }
  setDetectSpeech(isOn: boolean): void {
    this.#detectSpeech = isOn
  }

  /** Whether the library can be used. It is loaded once: what fails then would fail again. */
  ensureReady(): Promise<boolean> {
    this.#loading ??= this.#load()
    return this.#loading
  }
  isReady = () => this.#library !== null
  getSpeechProbability = () => this.#speechProbability

  /** Nothing of what it has heard comes out any more. It still knows the noise. */
  forget(): void {
    this.#isForgetful = true
  }

  processInterleaved(block: Block): void {
    if (!this.#library || (this.#strength === 0 && !this.#detectSpeech)) {
      this.#isForgetful = true
      return
    }
    if (this.#isForgetful) this.#hearSilence(this.#library)
    this.#isForgetful = false

    for (let at = 0; at < RNNOISE_FRAME; at += 1) {
      this.#now[at] = (block[CHANNELS * at]! + block[CHANNELS * at + 1]!) / 2
    }
    this.#speechProbability = this.#process(this.#library, this.#now)
    if (this.#strength > 0) this.#blend(this.#library, block)
    ;[this.#before, this.#now] = [this.#now, this.#before]
  }

  #hearSilence(library: Library): void {
    this.#before.fill(0)
    for (let frame = 0; frame < FORGETFUL_FRAMES; frame += 1) this.#process(library, this.#before)
  }

  #process({ HEAPF32, _rnnoise_process_frame, state, frameAt }: Library, samples: Float32Array): number {
    const from = frameAt / Float32Array.BYTES_PER_ELEMENT
    for (let at = 0; at < RNNOISE_FRAME; at += 1) HEAPF32[from + at] = samples[at]! * PCM_SCALE
    return _rnnoise_process_frame(state, frameAt, frameAt)
  }

  #blend({ HEAPF32, frameAt }: Library, block: Block): void {
    const wet = noiseSuppressionWet(this.#strength)
    const from = frameAt / Float32Array.BYTES_PER_ELEMENT
    for (let at = 0; at < RNNOISE_FRAME; at += 1) {
      const sample = (1 - wet) * this.#before[at]! + (wet * HEAPF32[from + at]!) / PCM_SCALE
      block[CHANNELS * at] = block[CHANNELS * at + 1] = sample
    }
  }

  async #load(): Promise<boolean> {
    try {
      const { default: load } = await import('@echogarden/rnnoise-wasm')
      const library = await load()
      const state = library._rnnoise_create(0)
      const frameAt = library._malloc(RNNOISE_FRAME * Float32Array.BYTES_PER_ELEMENT)
      if (state === 0 || frameAt === 0) throw new Error('no memory left')
      this.#library = Object.assign(library, { state, frameAt })
      console.info('[native-voice] RNNoise is ready for noise suppression')
      return true
    } catch (error) {
      console.warn('[native-voice] RNNoise init failed — suppression unavailable', error)
      return false
    }
  }
}

/** How much of what is heard has no noise. */
const noiseSuppressionWet = (percent: number) => Math.sqrt(percent / 100)
