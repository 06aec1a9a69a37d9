import type { AudioEngine } from '@brondal/voice-engine/engine.ts'
import { createWavRecording } from '@brondal/voice-engine/recording/wav-recording.ts'
import { type Listeners, listeners } from '../../application/listeners.ts'
import type { ControllerCore, SoundOperations } from '../contract.ts'

export function createRecording({ engine }: ControllerCore): Pick<
  SoundOperations,
  'startWavRecording' | 'stopWavRecording' | 'isWavRecording'
> & {
  onRecordingFull: Listeners
} {
  const onRecordingFull = listeners()
  let current: ReturnType<typeof record> | null = null
  let lastEnd: Promise<unknown> = Promise.resolve()

  async function stop(): Promise<Uint8Array | null> {
    const recording = current
    current = null
    if (!recording) return null
    const file = recording.stop()
    lastEnd = file
    return file
  }

  return {
    async startWavRecording() {
      current ??= record(engine, lastEnd, onRecordingFull.tell)
      const recording = current
      try {
        await recording.started
      } catch (error) {
        if (current === recording) current = null
        throw error
      }
    },
    stopWavRecording: stop,
    isWavRecording: () => current !== null,
    onRecordingFull,
  }
}

/** The audio thread makes one recording at a time, so each waits for the end of the last one. */
function record(engine: AudioEngine, lastEnd: Promise<unknown>, tellFull: () => void) {
  const file = createWavRecording()
  let hearNoMore = () => {}
  let isFull = false

  function append(samples: Int16Array): void {
    if (isFull) return
    isFull = !file.append(samples)
    if (!isFull) return
    console.warn('[native-voice] the recording is full, the rest is left out')
    tellFull()
  }
  async function start(): Promise<void> {
    await lastEnd
    // A microphone may take its time, and what others say meanwhile is recorded already.
    hearNoMore = engine.on('recorded', append)
    try {
      await engine.start_recording()
    } catch (error) {
      hearNoMore()
      throw error
    }
  }

  return {
    started: start(),
    async stop(): Promise<Uint8Array | null> {
      try {
        // It does not wait for a microphone that is still being opened.
        await lastEnd
        await engine.stop_recording()
      } catch {
        // Without an engine, what there is until then is still a recording.
      }
      hearNoMore()
      return file.complete()
    },
  }
}
