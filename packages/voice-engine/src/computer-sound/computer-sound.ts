import { connectPort } from '@brondal/threads/port.ts'
import { startThread } from '@brondal/threads/start-thread.ts'
import { isAudioEngineAvailable } from '../devices/available.ts'

/** What the thread tells. */
export type ComputerSoundNews = {
  /** Whether there is a sound server. */
  began(isThere: boolean): void
  heard(samples: Float32Array): void
}

export type ComputerSoundThread = {
  /** Else the sound server would go on recording for nobody, until the program ends. */
  end(): Promise<void>
}

/** Whoever reads no more for so long gets no more. */
const MOST_UNREAD_BYTES = 8 * 1024 ** 2

/**
 * All that this computer plays, without the sounds and voices of this program: left and right in turns, as 32-bit floats,
 * 48,000 pairs in each second of the system's clock. Null without PulseAudio, or PipeWire in its place. A thread of its
 * own records it for as long as somebody reads.
 */
export async function recordComputerSound(): Promise<ReadableStream<Uint8Array> | null> {
  if (process.platform !== 'linux' || !isAudioEngineAvailable()) return null
  const begun = Promise.withResolvers<boolean>()
  const { worker } = startThread(new URL('recording-thread.ts', import.meta.url), 'computer sound')
  let reader: ReadableStreamDefaultController<Uint8Array> | null = null

  const news: ComputerSoundNews = {
    began: begun.resolve,
    heard(samples) {
      reader?.enqueue(new Uint8Array(samples.buffer))
      if (reader && reader.desiredSize! < 0) end()
    },
  }
  const { ask: thread } = connectPort<ComputerSoundThread>(worker, news)
  // Its answer may come after its end.
  const end = () => void thread.end().catch(() => {})
  worker.on('error', (error) => console.error('[screen-share] the sound of the computer has failed:', error))
  worker.on('exit', () => {
    begun.resolve(false)
    reader?.close()
  })

  const sound = new ReadableStream<Uint8Array>(
    {
      start(controller) {
        reader = controller
      },
      cancel() {
        reader = null
        end()
      },
    },
    { highWaterMark: MOST_UNREAD_BYTES, size: ({ byteLength }) => byteLength },
  )
  if (await begun.promise) return sound
  end()
  return null
}
