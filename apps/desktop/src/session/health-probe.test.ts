import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createHealthProbe } from './health-probe.ts'
import { createTestClient, createTestCore } from './testing.ts'

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

function connectedProbe(answers: () => boolean) {
  const handleSelfServerLeave = vi.fn()
  const core = createTestCore({ handleSelfServerLeave, ownClientId: () => 1 })
  const client = createTestClient({ answer: () => (answers() ? [] : new Error('Command timeout: whoami')) })
  Object.assign(core.model, { client, state: 'connected' })
  return { probe: createHealthProbe(core), client, lines: client.lines, handleSelfServerLeave }
}

test('the server is asked for a sign of life after three own time-outs in a row', async () => {
  const { probe, lines } = connectedProbe(() => true)
  const timeOut = (times: number, clientId = 1) => {
    for (let count = 0; count < times; count++) probe.noteGetConnectionInfoTimeout(clientId)
  }
  timeOut(2)
  probe.clearOwnGetConnectionInfoTimeoutStreak(2)
  probe.clearOwnGetConnectionInfoTimeoutStreak(1)
  timeOut(2)
  timeOut(5, 2)
  expect(lines).toEqual([])
  timeOut(1)
  expect(lines).toEqual(['whoami'])
})

test('only a second silence, a while after the first, ends the connection', async () => {
  const { probe, lines, handleSelfServerLeave } = connectedProbe(() => false)
  probe.noteControlCommandTimeout('clientlist')
  probe.clearClientListTimeoutStreak()
  probe.noteControlCommandTimeout('clientlist')
  expect(lines).toHaveLength(0)
  probe.noteControlCommandTimeout('clientlist')
  await vi.advanceTimersByTimeAsync(14_999)
  probe.noteControlCommandTimeout('clientmove')
  expect(lines).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(handleSelfServerLeave).not.toHaveBeenCalled()
  probe.noteControlCommandTimeout('clientmove')
  await vi.advanceTimersByTimeAsync(0)
  expect(handleSelfServerLeave).toHaveBeenCalledExactlyOnceWith({ reasonid: '3' })
})

test('an answer makes up for earlier silence', async () => {
  let answering = false
  const { probe, lines, handleSelfServerLeave } = connectedProbe(() => answering)
  for (answering of [false, true, false]) {
    probe.noteControlCommandTimeout('clientmove')
    await vi.advanceTimersByTimeAsync(15_000)
  }
  expect(lines).toHaveLength(3)
  expect(handleSelfServerLeave).not.toHaveBeenCalled()
})

test('a server that has so much to tell that its answer comes late is not lost', async () => {
  const { probe, client, lines, handleSelfServerLeave } = connectedProbe(() => false)
  client.linesReceived = () => lines.length
  for (let count = 0; count < 3; count += 1) {
    probe.noteControlCommandTimeout('clientmove')
    await vi.advanceTimersByTimeAsync(15_000)
  }
  expect(lines).toHaveLength(3)
  expect(handleSelfServerLeave).not.toHaveBeenCalled()
})
