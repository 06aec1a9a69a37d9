import type { AudioEngine } from '@brondal/voice-engine/engine.ts'
import { createWavRecording } from '@brondal/voice-engine/recording/wav-recording.ts'
import { keptBeside } from '../../application/kept.ts'
import type { VoiceController } from './controller.ts'

const recordingsOf = keptBeside((_: VoiceController) => ({
  current: null as ReturnType<typeof record> | null,
  lastEnd: Promise.resolve() as Promise<unknown>,
}))

export async function startWavRecording(controller: VoiceController): Promise<void> {
  const recordings = recordingsOf(controller)
  recordings.current ??= record(controller.engine, recordings.lastEnd, controller.onRecordingFull.tell)
  const recording = recordings.current
  try {
    await recording.started
  } catch (error) {
    if (recordings.current === recording) recordings.current = null
    throw error
  }
}

/** A complete WAV file, or null when nothing was recorded. */
export async function stopWavRecording(controller: VoiceController): Promise<Uint8Array | null> {
  const recordings = recordingsOf(controller)
  const recording = recordings.current
  recordings.current = null
  if (!recording) return null
  const file = recording.stop()
  recordings.lastEnd = file
  return file
}

export const isWavRecording = (controller: VoiceController) => recordingsOf(controller).current !== null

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
