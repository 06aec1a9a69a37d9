import type { AudioEngine } from '@brondal/voice-engine/engine.ts'
import type { AudioNews, VoiceConnection } from '@brondal/voice-engine/messages.ts'
import { PlayerState } from '@brondal/voice-engine/messages.ts'
import { MIN_JITTER_LATENCY_MS } from '@brondal/voice-engine/players/jitter-defaults.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NativeVoiceController } from '../contract.ts'
import { createPlayers, type PlayerControls } from './players.ts'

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
  const news: Partial<AudioNews> = {}
  const engine: Partial<AudioEngine> = {
    on: (name, listener) => {
      news[name] = listener
      return () => {}
    },
    initialized: () => true,
    bind: () => {},
    register_client: (_, { volume, latencyMs }) => told.push([volume, latencyMs]),
    unregister_client: () => told.push('gone'),
  }
  const players = createPlayers({ engine: engine as AudioEngine, controller: {} as NativeVoiceController })
  const connection = {
    current_ping: () => 41_700,
    statistics: () => ({ voice_bytes_received: 7, voice_bytes_send: 8 }),
  } as Partial<VoiceConnection> as VoiceConnection
  players.attachConnection(connection)
  const hear = (state: PlayerState) => news.player_changed!(BERT, state, false)
  return { players, connection, told, hear }
}

test.each<{
  when: string
  set?: (players: PlayerControls) => void
  volume?: number
  latencyMs?: number | null
}>([
  { when: 'nothing was chosen' },
  { when: 'they are half as loud', set: (of) => of.setClientLocalAudio(BERT, { volume: 50 }), volume: 0.5 },
  { when: 'all are louder', set: (of) => of.setPlaybackBoostPercent(150), volume: 1.5 },
  { when: 'they stand far away', set: (of) => of.setClientPlace(BERT, { gain: 0.2, pan: 0 }), volume: 0.2 },
  {
    when: 'they stand far away, and a plugin wants them quieter still',
    set(players) {
      players.setClientVolume(BERT, 0.5)
      players.setClientPlace(BERT, { gain: 0.2, pan: 0 })
      players.setClientVolume(BERT, Number.NaN)
    },
    volume: 0.1,
  },
  {
    when: 'all of it is at its loudest',
    set(players) {
      players.setClientLocalAudio(BERT, { volume: 400 })
      players.setClientVolume(BERT, 9)
      players.setPlaybackBoostPercent(200)
    },
    volume: 4,
  },
  { when: 'the latency is that of old', set: (of) => of.setClientLocalAudio(BERT, { latencyMs: 100 }) },
  {
    when: 'their latency is too short',
    set: (of) => of.setClientLocalAudio(BERT, { latencyMs: 81 }),
    latencyMs: MIN_JITTER_LATENCY_MS,
  },
])(
  'somebody is introduced once with all that is known when $when',
  ({ set, volume = 1, latencyMs = null }) => {
    const { players, told } = openPlayers()
    set?.(players)
    expect(told).toEqual([])
    players.ensureVoiceClient(BERT)
    players.ensureVoiceClient(BERT)
    expect(told).toEqual([[volume, latencyMs]])

    // What is changed later holds at once.
    players.setClientLocalAudio(BERT, { muted: true })
    expect(told.at(-1)).toEqual([0, latencyMs])
    players.unregisterVoiceClient(BERT)
    players.setClientLocalAudio(BERT, { muted: false })
    expect([told.at(-1), players.hasVoiceClient(BERT)]).toEqual(['gone', false])
  },
)

test('the log tells whom a setting silences, and the last line always holds', () => {
  const { players } = openPlayers()
  const turn = (muted: boolean) => players.setClientLocalAudio(BERT, { muted })
  players.ensureVoiceClient(BERT)
  for (const muted of [true, false, true, false, true]) turn(muted)
  const line = (gain: number, muted: boolean) =>
    `[native-voice] client 5 gain ${gain} (muted=${muted} local=100% plugin=1 spatial=1 boost=1)`
  expect(logged).toEqual([line(0, true), line(1, false)])
  vi.advanceTimersByTime(10_000)
  expect(logged.slice(2)).toEqual([`${line(0, true)} (+2 transition(s) not logged)`])
  turn(false)
  turn(true)
  players.detachConnection()
  expect([logged.length, vi.getTimerCount()]).toEqual([4, 0])
})

test('a voice that does not arrive is explained, unless people want it so', () => {
  const { players, hear } = openPlayers()
  const describe = () => players.describeRxStall(BERT, Date.now() - 2000)
  expect(describe()).toBe('[native-voice] rx stall client 5 gain=? lastAudible=never registered=no')
  players.ensureVoiceClient(BERT)
  expect(describe()).toContain('gain=1 lastAudible=never registered=yes')
  hear(PlayerState.PLAYING)
  vi.advanceTimersByTime(5000)
  expect(describe()).toBeUndefined()
  hear(PlayerState.STOPPED)
  vi.advanceTimersByTime(4000)
  expect(describe()).toBeUndefined()
  vi.advanceTimersByTime(1000)
  expect(describe()).toContain('lastAudible=5s ago')
  players.setClientLocalAudio(BERT, { muted: true })
  expect(describe()).toBeUndefined()
})

test('the statistics are those of the bound server', () => {
  const { players } = openPlayers()
  const bound = { pingMs: 42, connectionBind: 1, voiceBytesReceived: 7, voiceBytesSent: 8 }
  expect(players.getVoiceStatsSnapshot()).toMatchObject(bound)
  players.detachConnection()
  const unbound = { pingMs: null, connectionBind: 2, voiceBytesReceived: 0, voiceBytesSent: 0 }
  expect(players.getVoiceStatsSnapshot()).toMatchObject(unbound)
})
