import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '../../i18n/failure.ts'
import { createTestClient, createTestSession } from '../testing.ts'
import { handleProtocolDisconnected } from './connection-loss.ts'
import { stopAutoReconnect } from './reconnect.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A connected session loses its server. */
function lose(error?: Error) {
  const session = createTestSession()
  const { model, sent } = session
  const client = createTestClient()
  Object.assign(model, { state: 'connected', client, lastConnectParams: {} })
  handleProtocolDisconnected(session, client, error)
  // What comes from a connection that is gone already changes nothing.
  handleProtocolDisconnected(session, client, error)
  const { state } = model
  stopAutoReconnect(session)
  expect([model.client, vi.getTimerCount()]).toEqual([null, 0])
  return {
    state,
    lines: sent('connection.eventLogged').map(({ text }) => text),
    notices: sent('connection.disconnected').map(({ title, reconnecting }) => [title, reconnecting]),
    sounds: sent('connection.soundTriggered').map(({ key }) => key),
    nextAttempts: sent('connection.reconnectScheduled').map(({ inMs }) => inMs),
  }
}

test.each([
  { reason: undefined, line: /^Verbindung getrennt$/, notices: [] },
  { reason: 'idle timeout', line: /^Verbindung getrennt: Timeout/, notices: [['Verbindung verloren', true]] },
  {
    reason: 'server stopped',
    line: /^Verbindung getrennt: server stopped$/,
    notices: [['Verbindung getrennt', true]],
  },
])('a connection that ends with the reason "$reason" comes back', ({ reason, line, notices }) => {
  expect(lose(reason === undefined ? undefined : new Error(reason))).toEqual({
    state: 'reconnecting',
    lines: [expect.stringMatching(line), 'Wiederverbindung in 5 Sekunden.'],
    notices,
    sounds: [],
    nextAttempts: [5_000],
  })
})

test('whoever was thrown out for good hears that it has ended', () => {
  expect(lose(new Error('flood ban, ban expires in 2 minutes'))).toEqual({
    state: 'error',
    lines: [expect.stringMatching(/flood ban/)],
    notices: [['Vom Server gebannt', false]],
    sounds: ['connection.disconnected'],
    nextAttempts: [],
  })
})

test('people are back from another network before they could read a notice', () => {
  expect(lose(new Failure('connection.lostByNetworkChange'))).toMatchObject({
    lines: ['Das Netz hat gewechselt — verbinde erneut…'],
    notices: [],
    nextAttempts: [0],
  })
})
