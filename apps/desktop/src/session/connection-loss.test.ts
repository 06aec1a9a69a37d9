/*
 * Runs the loss and disconnect handling of a session on a test core and checks what the user is
 * told, which state remains and whether the client is let go. The stubs of connectedSession write
 * notices, log lines, sounds and immediate reconnects into one list, so each case checks their
 * order as well as their wording. The expected texts are German and depend on that locale being
 * active.
 */
import { expect, test, vi } from 'vitest'
import { Failure } from '../i18n/failure.ts'
import { createAccessors } from './accessors.ts'
import { createConnectionLoss } from './connection-loss.ts'
import type { LastConnectParams } from './model.ts'
import { createTestClient, createTestCore } from './testing.ts'

function connectedSession() {
  const told: string[] = []
  const client = createTestClient()
  const core = createTestCore({
    pushEvent: (text) => told.push(text),
    logSystem: (text) => told.push(text),
    broadcastDisconnectNotice: ({ title, reconnecting }) => told.push(`${title}, ${reconnecting}`),
    emitGenericDisconnectSoundIfNeeded: () => told.push('sound'),
    isReconnectInProgress: () => false,
    stopConnectionKeepalive() {},
    stopAutoReconnect() {},
    clearRemoteState() {},
    beginReconnect(_, { atOnce } = {}) {
      if (atOnce) told.push('at once')
      // handleProtocolDisconnected returns straight after beginReconnect, so the state that the
      // reconnecting cases expect has to be set here.
      core.service.setState('reconnecting')
    },
    cancelConnect() {
      // disconnect reads the generation after this call, so this raise does not count as a new
      // connect.
      core.model.connectGeneration += 1
    },
  })
  Object.assign(core.service, createAccessors(core), createConnectionLoss(core))
  // An empty object is enough for lastConnectParams, because the loss handling only asks whether
  // there is one.
  Object.assign(core.model, { state: 'connected', client, lastConnectParams: {} as LastConnectParams })
  return { ...core, client, told }
}

test.each([
  { reason: undefined, told: ['Verbindung getrennt'], state: 'reconnecting' },
  {
    reason: 'idle timeout',
    told: [expect.stringMatching(/^Verbindung getrennt: Timeout/), 'Verbindung verloren, true'],
    state: 'reconnecting',
  },
  {
    reason: 'server stopped',
    told: ['Verbindung getrennt: server stopped', 'Verbindung getrennt, true'],
    state: 'reconnecting',
  },
  {
    reason: 'flood ban, ban expires in 2 minutes',
    told: [expect.stringMatching(/flood ban/), 'Vom Server gebannt, false', 'sound'],
    state: 'error',
  },
])('a connection that ends with the reason "$reason"', ({ reason, told, state }) => {
  const session = connectedSession()
  const error = reason === undefined ? undefined : new Error(reason)
  session.service.handleProtocolDisconnected(session.client, error)
  // What comes from a connection that is gone already changes nothing.
  session.service.handleProtocolDisconnected(session.client, error)
  // Arrays must match in length too, so a second notice or sound from the repeated call would fail
  // the case.
  expect(session).toMatchObject({ told, model: { state, client: null } })
})

test('people are back from another network before they could read a notice', () => {
  const { service, client, told } = connectedSession()
  service.handleProtocolDisconnected(client, new Failure('connection.lostByNetworkChange'))
  expect(told).toEqual(['Das Netz hat gewechselt — verbinde erneut…', 'at once'])
})

test('a server that does not take the goodbye is not waited for', async () => {
  vi.useFakeTimers()
  const { service, client, model } = connectedSession()
  client.disconnect = vi.fn(() => new Promise<void>(() => {}))
  const disconnected = service.disconnect('good night')
  // The goodbye never settles, so only the time limit of 2,000 ms can let disconnect go on.
  await vi.advanceTimersByTimeAsync(2_000)
  expect(await disconnected).toBe('disconnected')
  expect(client.disconnect).toHaveBeenCalledExactlyOnceWith('good night')
  expect(model.client).toBeNull()
  vi.useRealTimers()
})

test('a disconnect leaves the connect alone that began meanwhile', async () => {
  const { service, client, model, sent } = connectedSession()
  client.disconnect = async () => {
    model.connectGeneration += 1
    model.state = 'connecting'
  }
  expect(await service.disconnect()).toBe('connecting')
  // A final state set here would overwrite the connecting state of the newer attempt.
  expect(sent('connection.stateChanged')).toEqual([])
})
