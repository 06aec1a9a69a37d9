// @vitest-environment jsdom
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test, vi } from 'vitest'
import { connectToBoth } from '../testing/two-servers.ts'

test('whoever clicks twice records once, until they have left the last server', async () => {
  const stopRecording = vi.fn(() => ({ empty: false, path: '/home/ada/evening.wav' }))
  const startRecording = vi.fn()
  const main = await connectToBoth({
    'voice.startRecording': startRecording,
    'voice.stopRecording': stopRecording,
  })
  const { state, emit } = main
  // Both calls start in the same turn. The first sets isBusy before it waits, so the second
  // returns without asking.
  await Promise.all([state().toggleWavRecording(), state().toggleWavRecording()])
  expect(startRecording).toHaveBeenCalledOnce()
  // The mocked start changes no state; this event is what marks the recording as running.
  emit('voice.stateChanged', { ...state().voiceState, recording: true })

  await state().disconnect()
  // One server is still connected, so the recording goes on.
  expect(stopRecording).not.toHaveBeenCalled()
  await state().disconnect()
  await soon(() => expect(state().eventLog[0]?.text).toBe('Aufnahme gespeichert: /home/ada/evening.wav'))
  expect(stopRecording).toHaveBeenCalledOnce()
})

test('a full recording ends, and people are asked for a place', async () => {
  const stopRecording = vi.fn(() => ({ empty: false, path: '/home/ada/evening.wav' }))
  const { state, emit } = await connectToBoth({ 'voice.stopRecording': stopRecording })
  emit('voice.stateChanged', { ...state().voiceState, recording: true })
  // No toggle is called here: the event alone must lead to voice.stopRecording and the notice with
  // the path.
  emit('voice.recordingFull', undefined)
  await soon(() => expect(state().eventLog[0]?.text).toBe('Aufnahme gespeichert: /home/ada/evening.wav'))
})
