/*
 * Runs the real controller, with its players, gain log and diagnostics, against an engine in
 * memory. The helper openPlayers binds a server and writes down what the engine is told, so the
 * tests compare plain lists. Time is faked, which lets them step through the waits of the gain log
 * and the age of the last sound. Console lines are caught in an array that is emptied before each
 * test.
 */
import type { VoiceConnection } from '@brondal/voice-engine/messages.ts'
import { PlayerState } from '@brondal/voice-engine/messages.ts'
import { MIN_JITTER_LATENCY_MS } from '@brondal/voice-engine/players/jitter-defaults.ts'
import { createMemoryEngine } from '@brondal/voice-engine/testing/memory-engine.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createVoiceController, type VoiceController } from './controller.ts'
import { describeRxStall, readVoiceStats } from './diagnostics.ts'
import { followEngine } from './follow-engine.ts'
import { applySettings } from './microphone-settings.ts'
import {
  attachConnection,
  detachConnection,
  ensureVoiceClient,
  hasVoiceClient,
  setClientLocalAudio,
  setClientPlace,
  setClientVolume,
  unregisterVoiceClient,
} from './players.ts'

let logged: string[]
beforeEach(() => {
  vi.useFakeTimers()
  logged = []
  vi.spyOn(console, 'info').mockImplementation((line) => logged.push(line))
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const BERT = 5

/** A bound server, and what the engine is told of its people. */
function openPlayers() {
  const told: unknown[] = []
  const { engine, news } = createMemoryEngine()
  // Taken before they are replaced below, so that the wrappers can pass each call on instead of
  // calling themselves.
  const { register_client, unregister_client } = engine
  engine.register_client = (clientId, playback) => {
    told.push([playback.volume, playback.latencyMs])
    register_client(clientId, playback)
  }
  engine.unregister_client = (clientId) => {
    told.push('gone')
    unregister_client(clientId)
  }
  // Otherwise describeRxStall could give undefined before it looks at the person.
  engine.initialized = () => true
  const controller = createVoiceController(engine)
  followEngine(controller)
  const connection = {
    // Read as thousandths of a millisecond: 41.7 rounds to the 42 expected below.
    current_ping: () => 41_700,
    statistics: () => ({ voice_bytes_received: 7, voice_bytes_send: 8 }),
  } as Partial<VoiceConnection> as VoiceConnection
  attachConnection(controller, connection, { talking() {}, whispering() {}, ownTalking() {} })
  // Speaks as the engine would, so the event takes its way through followEngine.
  return { controller, told, hear: (state: PlayerState) => news.player_changed(BERT, state, false) }
}

const setBoost = (controller: VoiceController, playbackBoost: number) =>
  applySettings(controller, { ...controller.settings, playbackBoost })

// A case without volume or latencyMs expects the defaults, 1 and null.
test.each<{
  when: string
  set?: (controller: VoiceController) => void
  volume?: number
  latencyMs?: number | null
}>([
  { when: 'nothing was chosen' },
  { when: 'they are half as loud', set: (of) => setClientLocalAudio(of, BERT, { volume: 50 }), volume: 0.5 },
  { when: 'all are louder', set: (of) => setBoost(of, 150), volume: 1.5 },
  { when: 'they stand far away', set: (of) => setClientPlace(of, BERT, { gain: 0.2, pan: 0 }), volume: 0.2 },
  {
    when: 'they stand far away, and a plugin wants them quieter still',
    // NaN is ignored and the earlier 0.5 stays: 0.5 × 0.2 gives 0.1.
    set(controller) {
      setClientVolume(controller, BERT, 0.5)
      setClientPlace(controller, BERT, { gain: 0.2, pan: 0 })
      setClientVolume(controller, BERT, Number.NaN)
    },
    volume: 0.1,
  },
  {
    when: 'all of it is at its loudest',
    // The plugin's 9 is cut to 1.6, so the product is 4 × 1.6 × 2 = 12.8, which the upper limit
    // turns into 4.
    set(controller) {
      setClientLocalAudio(controller, BERT, { volume: 400 })
      setClientVolume(controller, BERT, 9)
      setBoost(controller, 200)
    },
    volume: 4,
  },
  { when: 'the latency is that of old', set: (of) => setClientLocalAudio(of, BERT, { latencyMs: 100 }) },
  {
    when: 'their latency is too short',
    set: (of) => setClientLocalAudio(of, BERT, { latencyMs: 81 }),
    latencyMs: MIN_JITTER_LATENCY_MS,
  },
])(
  'somebody is introduced once with all that is known when $when',
  ({ set, volume = 1, latencyMs = null }) => {
    const { controller, told } = openPlayers()
    set?.(controller)
    // Settings for somebody not yet introduced are only kept; the engine hears nothing of them.
    expect(told).toEqual([])
    ensureVoiceClient(controller, BERT)
    // The second call works out an equal playback, so nothing is told again.
    ensureVoiceClient(controller, BERT)
    expect(told).toEqual([[volume, latencyMs]])

    // What is changed later holds at once.
    setClientLocalAudio(controller, BERT, { muted: true })
    expect(told.at(-1)).toEqual([0, latencyMs])
    unregisterVoiceClient(controller, BERT)
    // This makes a new entry for the person, but without a playback, so the engine is not told and
    // 'gone' stays last.
    setClientLocalAudio(controller, BERT, { muted: false })
    expect([told.at(-1), hasVoiceClient(controller, BERT)]).toEqual(['gone', false])
  },
)

test('the log tells whom a setting silences, and the last line always holds', () => {
  const { controller } = openPlayers()
  const turn = (muted: boolean) => setClientLocalAudio(controller, BERT, { muted })
  ensureVoiceClient(controller, BERT)
  // All five turns happen at the same faked moment.
  for (const muted of [true, false, true, false, true]) turn(muted)
  const line = (gain: number, muted: boolean) =>
    `[native-voice] client 5 gain ${gain} (muted=${muted} local=100% plugin=1 spatial=1 boost=1)`
  // The first mute is logged at once, as no line came before it, and so is the recovery. The
  // second mute has to wait 10 seconds.
  expect(logged).toEqual([line(0, true), line(1, false)])
  vi.advanceTimersByTime(10_000)
  // Three changes came after the last line. The line itself accounts for one, so two are left
  // over.
  expect(logged.slice(2)).toEqual([`${line(0, true)} (+2 transition(s) not logged)`])
  turn(false)
  turn(true)
  // The last mute was waiting on a timer, and forgetting the person must clear it: four lines, no
  // timer.
  detachConnection(controller)
  expect([logged.length, vi.getTimerCount()]).toEqual([4, 0])
})

test('a voice that does not arrive is explained, unless people want it so', () => {
  const { controller, hear } = openPlayers()
  // The talk began 2 seconds ago and 2 more are allowed, so a sound up to 4 seconds old still
  // counts as heard.
  const describe = () => describeRxStall(controller, BERT, performance.now() - 2000)
  expect(describe()).toBe('[native-voice] rx stall client 5 gain=? lastAudible=never registered=no')
  ensureVoiceClient(controller, BERT)
  expect(describe()).toContain('gain=1 lastAudible=never registered=yes')
  hear(PlayerState.PLAYING)
  // The last stamp is 5 seconds old by now, but somebody who is still playing is no stall.
  vi.advanceTimersByTime(5000)
  expect(describe()).toBeUndefined()
  // The end of the talk stamps the time anew.
  hear(PlayerState.STOPPED)
  // Exactly at the limit of 4 seconds, which still counts.
  vi.advanceTimersByTime(4000)
  expect(describe()).toBeUndefined()
  vi.advanceTimersByTime(1000)
  expect(describe()).toContain('lastAudible=5s ago')
  // A volume of 0 is what people wanted, so there is nothing to explain.
  setClientLocalAudio(controller, BERT, { muted: true })
  expect(describe()).toBeUndefined()
})

test('the statistics are those of the bound server', () => {
  const { controller } = openPlayers()
  // Binding forgets the former server first, which already counts as one; detaching makes it two.
  const bound = { pingMs: 42, connectionBind: 1, voiceBytesReceived: 7, voiceBytesSent: 8 }
  expect(readVoiceStats(controller)).toMatchObject(bound)
  detachConnection(controller)
  const unbound = { pingMs: null, connectionBind: 2, voiceBytesReceived: 0, voiceBytesSent: 0 }
  expect(readVoiceStats(controller)).toMatchObject(unbound)
})
