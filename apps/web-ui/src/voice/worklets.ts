/** What the audio thread of a page offers to those who take or make sound there. */
declare class AudioWorkletProcessor {
  readonly port: MessagePort
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void
/** Counts the samples since the beginning. */
declare const currentFrame: number

/** Cuts the microphone's sound into frames of 20 ms, and posts each of them. */
export const CAPTURE_PROCESSOR = 'brondal-capture'
/** Adds up the pieces of sound that are posted to it. */
export const PLAYBACK_PROCESSOR = 'brondal-playback'
export type Piece = { samples: Float32Array; startsAtFrame: number }

export async function loadWorklets({ audioWorklet }: AudioContext): Promise<void> {
  const script = `(${registerProcessors})('${CAPTURE_PROCESSOR}', '${PLAYBACK_PROCESSOR}')`
  const address = URL.createObjectURL(new Blob([script], { type: 'text/javascript' }))
  await audioWorklet.addModule(address).finally(() => URL.revokeObjectURL(address))
}

/** Runs in the audio thread, which gets it as text: it holds all that it uses. */
function registerProcessors(captureName: string, playbackName: string): void {
  const frameSamples = 960

  class Capture extends AudioWorkletProcessor {
    #frame = new Float32Array(frameSamples)
    #filled = 0

    process([[samples = new Float32Array()] = []]: Float32Array[][]): boolean {
      for (const sample of samples) {
        this.#frame[this.#filled] = sample
        this.#filled += 1
        if (this.#filled === frameSamples) this.#send()
      }
      return true
    }

    #send(): void {
      this.port.postMessage(this.#frame, [this.#frame.buffer])
      this.#frame = new Float32Array(frameSamples)
      this.#filled = 0
    }
  }

  class Playback extends AudioWorkletProcessor {
    readonly #pieces: Piece[] = []

    constructor() {
      super()
      this.port.onmessage = ({ data }: MessageEvent<Piece[]>) => void this.#pieces.push(...data)
    }

    process(_inputs: unknown, [[output]]: [[Float32Array]]): boolean {
      let kept = 0
      for (const piece of this.#pieces) {
        const start = piece.startsAtFrame - currentFrame
        const end = start + piece.samples.length
        for (let at = Math.max(0, start); at < Math.min(end, output.length); at += 1)
          output[at]! += piece.samples[at - start]!
        if (end > output.length) this.#pieces[kept++] = piece
      }
      this.#pieces.length = kept
      return true
    }
  }

  registerProcessor(captureName, Capture)
  registerProcessor(playbackName, Playback)
}
