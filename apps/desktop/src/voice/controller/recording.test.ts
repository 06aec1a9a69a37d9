import type { AudioEngine } from '@brondal/voice-engine/engine.ts'
import { expect, test } from 'vitest'
import { createVoiceController } from './controller.ts'
import { isWavRecording, startWavRecording, stopWavRecording } from './recording.ts'

/** An audio thread that answers in the order of its orders, and records the number of its recording. */
function open() {
  let recordings = 0
  let isRunning = false
  let hasGone = false
  const listeners = new Set<(samples: Int16Array) => void>()
  const hear = () => {
    for (const listener of listeners) listener(new Int16Array([recordings]))
  }
  const engine = {
    on(_: 'recorded', listener: (samples: Int16Array) => void) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    async start_recording() {
      // A start while one is running does not count as a new recording.
      if (isRunning) return
      isRunning = true
      recordings += 1
    },
    async stop_recording() {
      if (hasGone) throw new Error('The other thread has ended.')
      // The last block comes with the stop, before it settles.
      if (isRunning) hear()
      isRunning = false
    },
  }
  return {
    controller: createVoiceController(engine as Partial<AudioEngine> as AudioEngine),
    hear,
    end: () => {
      hasGone = true
    },
    listeners,
  }
}

/**
 * Skips the 44 bytes of the WAV header and reads the rest as 16-bit samples.
 */
const soundOf = (file: Uint8Array | null) => file && [...new Int16Array(file.buffer.slice(44))]

test('each recording has its own sound, however fast people change their mind', async () => {
  const { controller, hear, listeners } = open()
  expect(await stopWavRecording(controller)).toBeNull()
  await Promise.all([startWavRecording(controller), startWavRecording(controller)])
  hear()
  // One block from hear and one from the stop, both of recording 1.
  expect(soundOf(await stopWavRecording(controller))).toEqual([1, 1])

  // Nothing is awaited here, so the orders overlap. The third recording must hold none of the
  // second's sound.
  startWavRecording(controller)
  stopWavRecording(controller)
  expect(isWavRecording(controller)).toBe(false)
  startWavRecording(controller)
  expect(isWavRecording(controller)).toBe(true)
  expect(soundOf(await stopWavRecording(controller))).toEqual([3])
  expect(listeners.size).toBe(0)
})

test('what was recorded is still there when the engine has gone', async () => {
  const { controller, hear, end } = open()
  await startWavRecording(controller)
  hear()
  end()
  // The stop fails in the engine, so its last block is absent, but the one heard before is kept.
  expect(soundOf(await stopWavRecording(controller))).toEqual([1])
})
