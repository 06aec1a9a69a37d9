/*
 * Checks how a session reacts to what its protocol client emits. openSession wires a real event
 * emitter to a test client through listenTo, so emit runs the same path as a live connection:
 * first the check that the client is still the current one, then the handling of commands or
 * voice.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createClientEvents } from '../../protocol/client-events.ts'
import { newClientEntry } from '../clients/entry.ts'
import { protocolLog } from '../joining/protocol-log.ts'
import type { VoiceEngine } from '../model/voice-engine.ts'
import { createTestClient, createTestSession } from '../testing.ts'
import { listenTo } from './client-events.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A connected session, and what its protocol client may tell. Somebody else is in our channel. */
function openSession({ type = 0 } = {}) {
  const session = createTestSession()
  const { on, emit } = createClientEvents(protocolLog)
  const client = Object.assign(createTestClient(), { on })
  Object.assign(session.model, { client, state: 'connected', ownChannelId: 7n })
  session.model.clientMap.set(5, { ...newClientEntry(5), channelID: 7n, type })
  listenTo(session, client)
  return { ...session, client, emit }
}

test('a connection that was replaced changes nothing any more', () => {
  const { model, client, emit } = openSession()
  // One row would change the model and the other makes the client send a line, so both kinds of
  // effect are covered.
  const tell = () => {
    emit('commandReceived', 'notifyclientmoved', { clid: '5', ctid: '8' })
    emit('commandReceived', 'notifyconnectioninforequest', {})
  }
  model.client = createTestClient()
  tell()
  expect(model.clientMap.get(5)?.channelID).toBe(7n)
  expect(client.lines).toEqual([])
  // Putting the same client back shows that the silence before came from the replacement and not
  // from a broken listener.
  model.client = client
  tell()
  expect(model.clientMap.get(5)?.channelID).toBe(8n)
  expect(client.lines).toHaveLength(1)
})

/** Plays everybody, and nobody is heard at the moment. */
const SILENT_ENGINE: Partial<VoiceEngine> = {
  isClientAudiblyTalking: () => false,
  isClientBuffering: () => false,
  isOutOfEarshot: () => false,
  hasVoiceClient: () => true,
}

// Without an engine the packet is passed on and lights the lamp. With one, nothing is passed on,
// and the lamp waits for the engine to say that somebody is heard, which SILENT_ENGINE denies.
// Type 4 skips that question and is lit by the packet alone.
test.each([
  { who: 'somebody', type: 0, nativeVoice: null, lit: true, passedOn: 1 },
  { who: 'somebody whom an engine plays', type: 0, nativeVoice: SILENT_ENGINE, lit: false, passedOn: 0 },
  { who: 'a music bot that an engine plays', type: 4, nativeVoice: SILENT_ENGINE, lit: true, passedOn: 0 },
])('a packet of $who lights the lamp: $lit', ({ type, nativeVoice, lit, passedOn }) => {
  const { service, model, emit } = openSession({ type })
  const heard = vi.fn()
  service.onIncomingVoice(heard)
  Object.assign(model, { nativeVoice })
  emit('voiceData', { clientId: 5, codec: 4, data: Uint8Array.of(1) })
  expect(!!model.clientVisualState.get(5)?.talking).toBe(lit)
  expect(heard).toHaveBeenCalledTimes(passedOn)
})
