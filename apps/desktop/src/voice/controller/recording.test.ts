import { expect, test } from 'vitest'
import type { ControllerCore } from '../contract.ts'
import { createRecording } from './recording.ts'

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
      if (isRunning) return
      isRunning = true
      recordings += 1
    },
    async stop_recording() {
      if (hasGone) throw new Error('The other thread has ended.')
      if (isRunning) hear()
      isRunning = false
    },
  }
  return {
    recording: createRecording({ engine } as unknown as ControllerCore),
    hear,
    end: () => {
      hasGone = true
    },
    listeners,
  }
}

const soundOf = (file: Uint8Array | null) => file && [...new Int16Array(file.buffer.slice(44))]

test('each recording has its own sound, however fast people change their mind', async () => {
  const { recording, hear, listeners } = open()
  expect(await recording.stopWavRecording()).toBeNull()
  await Promise.all([recording.startWavRecording(), recording.startWavRecording()])
  hear()
  expect(soundOf(await recording.stopWavRecording())).toEqual([1, 1])

  recording.startWavRecording()
  recording.stopWavRecording()
  expect(recording.isWavRecording()).toBe(false)
  recording.startWavRecording()
  expect(recording.isWavRecording()).toBe(true)
  expect(soundOf(await recording.stopWavRecording())).toEqual([3])
  expect(listeners.size).toBe(0)
})

test('what was recorded is still there when the engine has gone', async () => {
  const { recording, hear, end } = open()
  await recording.startWavRecording()
  hear()
  end()
  expect(soundOf(await recording.stopWavRecording())).toEqual([1])
})
