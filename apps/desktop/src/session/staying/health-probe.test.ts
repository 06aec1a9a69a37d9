import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createTestClient, createTestSession } from '../testing.ts'
import {
  clearClientListTimeoutStreak,
  clearOwnGetConnectionInfoTimeoutStreak,
  noteControlCommandTimeout,
  noteGetConnectionInfoTimeout,
} from './health-probe.ts'

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

function connectedSession(answers: () => boolean) {
  const session = createTestSession()
  const answer = () => (answers() ? [] : new Error('Command timeout: whoami'))
  const client = createTestClient({ id: 1, answer })
  Object.assign(session.model, { client, state: 'connected' })
  return { session, model: session.model, client, lines: client.lines }
}

test('the server is asked for a sign of life after three own time-outs in a row', async () => {
  const { session, lines } = connectedSession(() => true)
  const timeOut = (times: number, clientId = 1) => {
    for (let count = 0; count < times; count++) noteGetConnectionInfoTimeout(session, clientId)
  }
  timeOut(2)
  clearOwnGetConnectionInfoTimeoutStreak(session, 2)
  clearOwnGetConnectionInfoTimeoutStreak(session, 1)
  timeOut(2)
  timeOut(5, 2)
  expect(lines).toEqual([])
  timeOut(1)
  expect(lines).toEqual(['whoami'])
})

test('only a second silence, a while after the first, ends the connection', async () => {
  const { session, model, lines } = connectedSession(() => false)
  noteControlCommandTimeout(session, 'clientlist')
  clearClientListTimeoutStreak(session)
  noteControlCommandTimeout(session, 'clientlist')
  expect(lines).toHaveLength(0)
  noteControlCommandTimeout(session, 'clientlist')
  await vi.advanceTimersByTimeAsync(14_999)
  noteControlCommandTimeout(session, 'clientmove')
  expect(lines).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(model.state).toBe('connected')
  noteControlCommandTimeout(session, 'clientmove')
  await vi.advanceTimersByTimeAsync(0)
  expect(model.state).toBe('disconnected')
  expect(session.sent('connection.disconnected')).toMatchObject([{ title: 'Verbindung verloren' }])
})

test('an answer makes up for earlier silence', async () => {
  let answering = false
  const { session, model, lines } = connectedSession(() => answering)
  for (answering of [false, true, false]) {
    noteControlCommandTimeout(session, 'clientmove')
    await vi.advanceTimersByTimeAsync(15_000)
  }
  expect(lines).toHaveLength(3)
  expect(model.state).toBe('connected')
})

test('news makes up for earlier silence', async () => {
  const { session, model, client, lines } = connectedSession(() => false)
  let heard = 0
  client.linesReceived = () => heard
  for (heard of [5, 6]) {
    noteControlCommandTimeout(session, 'clientmove')
    await vi.advanceTimersByTimeAsync(15_000)
  }
  expect(lines).toHaveLength(2)
  expect(model.state).toBe('connected')
})

test('a server that has so much to tell that its answer comes late is not lost', async () => {
  const { session, model, client, lines } = connectedSession(() => false)
  client.linesReceived = () => lines.length
  for (let count = 0; count < 3; count += 1) {
    noteControlCommandTimeout(session, 'clientmove')
    await vi.advanceTimersByTimeAsync(15_000)
  }
  expect(lines).toHaveLength(3)
  expect(model.state).toBe('connected')
})
