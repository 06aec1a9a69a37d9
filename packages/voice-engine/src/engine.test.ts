import type { MessagePort } from 'node:worker_threads'
import { soon } from '@brondal/shared/testing/soon.ts'
import { connectPort } from '@brondal/threads/port.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createAudioEngine } from './engine.ts'
import { PlayerState, type VoiceConnection, type VoiceListener } from './messages.ts'
import { tone } from './testing/sounds.ts'
import { createFarSpeaker } from './testing/speech.ts'

// No sound server answers here. People can be heard even so, if only by nobody.
vi.stubEnv('PULSE_SERVER', 'unix:/nowhere')

async function startEngine() {
  const engine = createAudioEngine()
  onTestFinished(engine.finalize)
  await engine.initialize()
  return engine
}

/** A server on which somebody speaks. */
function createConnection() {
  const ports: (MessagePort | null)[] = []
  const connection = {
    _voice_connection: { connect_audio: (port: MessagePort | null) => ports.push(port), lines_read: 0 },
  } as unknown as VoiceConnection
  function speak(clientId: number): void {
    const far = createFarSpeaker(clientId, tone(440))
    // All of it arrives at once, however long this takes.
    const { tell } = connectPort<VoiceListener>(ports.at(-1)!, {}, queueMicrotask)
    for (let count = 0; count < 20; count += 1) tell.heard(far.say(count))
    tell.heard(far.end(20))
  }
  return { connection, ports, speak }
}

test('whoever speaks on the bound server is played, and nobody of the one before', async () => {
  const engine = await startEngine()
  const states: [number, PlayerState][] = []
  engine.on('player_changed', (clientId, state) => states.push([clientId, state]))
  const first = createConnection()
  engine.bind(first.connection)
  engine.register_client(7, { volume: 1, latencyMs: 80 })
  expect(engine.get_state(7)).toBe(PlayerState.STOPPED)
  first.speak(7)
  await soon(() => expect(states).toContainEqual([7, PlayerState.PLAYING]))

  const decision = engine.decision()
  const second = createConnection()
  engine.bind(second.connection)
  expect(engine.decision()).toBeGreaterThan(decision)
  expect(first.ports.at(-1)).toBeNull()
  expect(engine.get_state(7)).toBeUndefined()

  engine.register_client(8, { volume: 1, latencyMs: 80 })
  states.length = 0
  second.speak(8)
  await soon(() =>
    expect(states).toEqual([
      [8, PlayerState.BUFFERING],
      [8, PlayerState.PLAYING],
      [8, PlayerState.STOPPED],
    ]),
  )
})

test('an engine that has ended may be started again', async () => {
  const engine = await startEngine()
  expect(engine.initialized()).toBe(true)
  await engine.finalize()
  expect(engine.initialized()).toBe(false)
  await expect(engine.set_playback_device('ears')).rejects.toThrow('not running')
  engine.set_master_volume(1)

  // Whoever leaves at once does not wait for the start.
  const starting = expect(engine.initialize()).rejects.toThrow('has ended')
  await engine.finalize()
  await starting

  await engine.initialize()
  expect(engine.initialized()).toBe(true)
  expect(engine.available_devices()).toEqual({ inputs: [], outputs: [] })
})
