// Fills a track with the computer's sound. It ends with the track, or when there is no more sound.

const SAMPLE_RATE = 48_000
const CHANNELS = 2
const FRAME_BYTES = CHANNELS * Float32Array.BYTES_PER_ELEMENT
/** What has waited longer is left out: else all that follows would be as late. */
const MOST_LATE_MS = 100

export type SoundRoad = { address: string; track: WritableStream<AudioData> }

self.onmessage = async ({ data: { address, track } }: MessageEvent<SoundRoad>) => {
  try {
    const { body } = await fetch(address)
    await body!.pipeThrough(toSound()).pipeTo(track)
  } catch {
    // Nobody wants the track any more, or the main process has gone.
    await track.close().catch(() => {})
  }
  close()
}

function toSound(): TransformStream<Uint8Array, AudioData> {
  let rest = new Uint8Array()
  let frames = 0
  let earliestMs = Number.POSITIVE_INFINITY

  return new TransformStream({
    transform(piece, sound) {
      const bytes = new Uint8Array(rest.length + piece.length)
      bytes.set(rest)
      bytes.set(piece, rest.length)
      const numberOfFrames = Math.floor(bytes.length / FRAME_BYTES)
      rest = bytes.slice(numberOfFrames * FRAME_BYTES)
      if (numberOfFrames === 0) return

      const timestamp = (1_000_000 * frames) / SAMPLE_RATE
      frames += numberOfFrames
      // Both sides have the same clock.
      const startMs = performance.now() - (1000 * frames) / SAMPLE_RATE
      earliestMs = Math.min(earliestMs, startMs)
      if (startMs - earliestMs > MOST_LATE_MS) return
      sound.enqueue(
        new AudioData({
          ...{ format: 'f32', sampleRate: SAMPLE_RATE, numberOfChannels: CHANNELS },
          ...{ numberOfFrames, timestamp, data: bytes },
        }),
      )
    },
  })
}
