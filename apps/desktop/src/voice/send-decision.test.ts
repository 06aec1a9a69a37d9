import { DEFAULT_VOICE_OPTIONS } from '@brondal/shared/audio/voice-options.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { isAudioEngineAvailable } from '@brondal/voice-engine/devices/available.ts'
import type { AudioEngine } from '@brondal/voice-engine/engine.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestRegistry, type TestRegistry } from '../connections/testing.ts'
import { shutdown } from './controller/lifecycle.ts'
import { setDeafened, setMuted } from './muting.ts'
import { sendFrame, syncNativeSend } from './send-decision.ts'
import { isServingTab, servedSession } from './served-tab.ts'
import { setPttHeld, setVoiceActivation } from './talk-mode.ts'
import { openTestVoice } from './testing.ts'
import type { Voice } from './voice.ts'
import { setOptions } from './volumes.ts'
import { setWhisperHeld, startWhisper } from './whisper/hold.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: vi.fn(() => true) }))

let servers: VoiceServer[]
let registry: TestRegistry
let voice: Voice
let engine: AudioEngine
let gate: Awaited<ReturnType<typeof openTestVoice>>['gate']

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  servers = [await startVoiceServer()]
  registry = openTestRegistry()
  const opened = await openTestVoice(registry)
  voice = opened.voice
  engine = opened.engine
  gate = opened.gate
  setOptions(voice, { ...DEFAULT_VOICE_OPTIONS, pttDelay: false })
  await registry.enter(servers[0]!)
})
afterEach(async () => {
  await registry.close()
  await Promise.all(servers.map((server) => server.close()))
  vi.restoreAllMocks()
})

const alwaysOn = () => setVoiceActivation(voice, false, 50, false)
const states = () => registry.sent('voice.stateChanged')

test('people are heard while they hold the key, and as long as they need none', () => {
  expect(gate.openFor).toBeNull()
  setPttHeld(voice, true)
  expect([gate.openFor, states().at(-1)]).toMatchObject(['channel', { pttHeld: true }])
  setPttHeld(voice, false)
  expect(gate.openFor).toBeNull()

  setPttHeld(voice, true)
  setVoiceActivation(voice, true, 0.5, false)
  expect([gate.openFor, gate.waitsForSpeech]).toEqual(['channel', true])
  expect(states().at(-1)).toMatchObject({ pttHeld: false, voiceActivation: true, activationThreshold: 88 })
  const told = states().length
  setPttHeld(voice, true)
  expect([states().length, voice.isPttHeld]).toEqual([told, false])
  setVoiceActivation(voice, true, 50, true)
  expect(gate.openFor).toBeNull()
})

test('the microphone stays open for a moment after the key', async () => {
  setOptions(voice, { ...DEFAULT_VOICE_OPTIONS, pttDelaySec: 0.05 })
  setPttHeld(voice, true)
  setPttHeld(voice, false)
  setPttHeld(voice, false)
  expect([gate.openFor, gate.heardBy.length]).toEqual(['channel', 1])
  await soon(() => expect(gate.openFor).toBeNull())
  expect(states().at(-1)).toMatchObject({ pttHeld: false })
})

const whisper = { userId: 'u-99', nickname: '', clientIds: [99], channelIds: [] }
test.each<{ what: string; begin(): void; end(): void }>([
  { what: 'a mute', begin: () => setMuted(voice, true), end: () => setMuted(voice, false) },
  {
    what: 'a whisper',
    begin() {
      startWhisper(voice, whisper)
      setWhisperHeld(voice, true)
    },
    end: () => setWhisperHeld(voice, false),
  },
])('after the key $what counts at once, and nothing of what follows it is heard', ({ begin, end }) => {
  setOptions(voice, { ...DEFAULT_VOICE_OPTIONS, pttDelaySec: 2 })
  setPttHeld(voice, true)
  setPttHeld(voice, false)
  begin()
  expect(gate.openFor).not.toBe('channel')
  end()
  expect(gate.openFor).toBeNull()
  expect(gate.heardBy.filter((audience) => audience === 'channel')).toHaveLength(1)
})

test('a key that is let go during a whisper leaves nothing open for the channel', () => {
  setOptions(voice, { ...DEFAULT_VOICE_OPTIONS, pttDelaySec: 2 })
  setPttHeld(voice, true)
  startWhisper(voice, whisper)
  setWhisperHeld(voice, true)
  setPttHeld(voice, false)
  setWhisperHeld(voice, false)
  expect(gate.openFor).toBeNull()
})

const steps = {
  mute: () => setMuted(voice, true),
  unmute: () => setMuted(voice, false),
  deafen: () => setDeafened(voice, true),
  undeafen: () => setDeafened(voice, false),
}
test.each<{ people: (keyof typeof steps)[]; areMuted: boolean; areDeaf: boolean }>([
  { people: ['deafen'], areMuted: true, areDeaf: true },
  { people: ['deafen', 'undeafen'], areMuted: false, areDeaf: false },
  { people: ['mute', 'deafen', 'undeafen'], areMuted: true, areDeaf: false },
  { people: ['deafen', 'mute', 'undeafen'], areMuted: true, areDeaf: false },
  { people: ['mute', 'deafen', 'unmute'], areMuted: false, areDeaf: false },
])('microphone and speakers when people $people themselves', ({ people, areMuted, areDeaf }) => {
  alwaysOn()
  for (const step of people) steps[step]()
  expect(registry.connections.getActiveAudioState()).toMatchObject({
    inputMuted: areMuted,
    outputMuted: areDeaf,
  })
  expect([gate.openFor, gate.isDeafened]).toEqual([areMuted ? null : 'channel', areDeaf])
})

test('a sound for others needs no key, and ends when people mute themselves', () => {
  const stopSound = vi.fn()
  engine.stop_transmit_sound = stopSound
  setPttHeld(voice, true)
  setPttHeld(voice, false)
  expect(stopSound).not.toHaveBeenCalled()
  setMuted(voice, true)
  expect(stopSound).toHaveBeenCalled()
})

test('whoever is away stays silent, whatever a page believes', async () => {
  alwaysOn()
  const stopSound = vi.fn()
  engine.stop_transmit_sound = stopSound
  await registry.connections.setAway({ away: true })
  expect([gate.openFor, gate.isDeafened]).toEqual([null, true])
  expect(stopSound).toHaveBeenCalled()

  const told = states().length
  setMuted(voice, false)
  setDeafened(voice, false)
  expect(states().slice(told)).toMatchObject([{ muted: true, deafened: true }, { muted: true }])
  expect(gate.openFor).toBeNull()
  await registry.connections.setAway({ away: false })
  expect(gate.openFor).toBe('channel')
})

test('whoever is away on the server that they look at is heard where the microphone is', async () => {
  const home = registry.connections.getActiveConnectionId()!
  alwaysOn()
  servers.push(await startVoiceServer())
  await registry.enter(servers[1]!, { newTab: true })
  await registry.connections.setActive({ connectionId: home })
  await registry.connections.setAway({ away: true })
  expect([gate.openFor, states().at(-1)]).toMatchObject(['channel', { micElsewhereActive: true }])
  await registry.connections.setAway({ away: true, all: true })
  expect([gate.openFor, states().at(-1)]).toMatchObject([null, { micElsewhereActive: false }])
})

test('what is said on one server is not heard on the next', async () => {
  const home = registry.connections.getActiveConnectionId()!
  const rebound = vi.fn()
  voice.onVoiceRebound(rebound)
  setPttHeld(voice, true)
  servers.push(await startVoiceServer())
  await registry.enter(servers[1]!, { newTab: true })
  // The new tab has the microphone, but the key was pressed for the other one.
  expect([servedSession(voice)!.connectionId === home, gate.openFor]).toEqual([false, null])
  setPttHeld(voice, true)
  expect(gate.openFor).toBe('channel')

  await registry.connections.disconnect()
  expect([servedSession(voice)!.connectionId, gate.openFor]).toEqual([home, null])
  await soon(() => expect(rebound).toHaveBeenCalledTimes(2))
  await registry.connections.disconnect()
  setPttHeld(voice, true)
  expect(gate.openFor).toBeNull()
})

test('a key that is let go while the devices go over to another server opens nothing', async () => {
  await shutdown(voice.controller)
  const { initialize } = engine
  const { promise, resolve } = Promise.withResolvers<void>()
  engine.initialize = () => promise.then(initialize)
  servers.push(await startVoiceServer())
  await registry.enter(servers[1]!, { newTab: true })
  setPttHeld(voice, true)
  setPttHeld(voice, false)
  resolve()
  await soon(() => expect(isServingTab(voice)).toBe(true))
  await syncNativeSend(voice)
  expect(gate.heardBy).toEqual([])
})

test('pages send only what may be heard', async () => {
  const { model, service } = servedSession(voice)!
  await soon(() => expect(service.ownClientCanTalk()).toBe(true))
  const sendVoice = vi.spyOn(model.client!, 'sendVoice').mockReturnValue()
  const frame = { codec: 4, data: new Uint8Array([1]) }
  vi.mocked(isAudioEngineAvailable).mockReturnValue(false)
  sendFrame(voice, frame)
  setPttHeld(voice, true)
  sendFrame(voice, frame)
  vi.mocked(isAudioEngineAvailable).mockReturnValue(true)
  sendFrame(voice, frame)
  expect(sendVoice).toHaveBeenCalledExactlyOnceWith(frame.data, frame.codec)
})
