import { SAMPLE_RATE } from './voice-format.ts'
import { loadWorklets, type Piece, PLAYBACK_PROCESSOR } from './worklets.ts'

export type Speakers = Awaited<ReturnType<typeof openSpeakers>>

/** Plays pieces of sound, each from its own moment on. With a node for each, the page would work far more. */
export async function openSpeakers(context: AudioContext, output: AudioNode) {
  await loadWorklets(context)
  const mixer = new AudioWorkletNode(context, PLAYBACK_PROCESSOR, {
    numberOfInputs: 0,
    outputChannelCount: [1],
  })
  mixer.connect(output)
  let pieces: Piece[] = []

  function post(): void {
    const memory = pieces.map(({ samples }) => samples.buffer as ArrayBuffer)
    mixer.port.postMessage(pieces, memory)
    pieces = []
  }

  return {
    now: () => context.currentTime,
    /** Takes the samples with it. The start is a time of the audio clock, in seconds. */
    play(samples: Float32Array, start: number): void {
      // What comes together goes together.
      if (pieces.length === 0) queueMicrotask(post)
      pieces.push({ samples, startsAtFrame: Math.round(start * SAMPLE_RATE) })
    },
  }
}
