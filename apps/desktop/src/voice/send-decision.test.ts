import { DEFAULT_VOICE_OPTIONS } from '@brondal/shared/audio/voice-options.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestRegistry, type TestRegistry } from '../connections/testing.ts'
import { openTestVoice } from './testing.ts'

let servers: VoiceServer[]
let registry: TestRegistry
let voice: ReturnType<typeof openTestVoice>['service']
let gate: ReturnType<typeof openTestVoice>['gate']

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  servers = [await startVoiceServer()]
  registry = openTestRegistry()
  const opened = openTestVoice(registry)
  voice = opened.service
  gate = opened.gate
  voice.setOptions({ ...DEFAULT_VOICE_OPTIONS, pttDelay: false })
  await registry.enter(servers[0]!)
})
afterEach(async () => {
  await registry.close()
  await Promise.all(servers.map((server) => server.close()))
  vi.restoreAllMocks()
})

const alwaysOn = () => voice.setVoiceActivation(false, 50, false)
const states = () => registry.sent('voice.stateChanged')

test('people are heard while they hold the key, and as long as they need none', () => {
  expect(gate.openFor).toBeNull()
  voice.setPttHeld(true)
  expect([gate.openFor, states().at(-1)]).toMatchObject(['channel', { pttHeld: true }])
  voice.setPttHeld(false)
  expect(gate.openFor).toBeNull()

  voice.setPttHeld(true)
  voice.setVoiceActivation(true, 0.5, false)
  expect([gate.openFor, gate.waitsForSpeech]).toEqual(['channel', true])
  expect(states().at(-1)).toMatchObject({ pttHeld: false, voiceActivation: true, activationThreshold: 88 })
  const told = states().length
  voice.setPttHeld(true)
  expect([states().length, voice.isPttHeld()]).toEqual([told, false])
  voice.setVoiceActivation(true, 50, true)
  expect(gate.openFor).toBeNull()
})

test('the microphone stays open for a moment after the key', async () => {
  voice.setOptions({ ...DEFAULT_VOICE_OPTIONS, pttDelaySec: 0.05 })
  voice.setPttHeld(true)
  voice.setPttHeld(false)
  voice.setPttHeld(false)
  expect([gate.openFor, gate.heardBy.length]).toEqual(['channel', 1])
  await soon(() => expect(gate.openFor).toBeNull())
  expect(states().at(-1)).toMatchObject({ pttHeld: false })
})

const whisper = { userId: 'u-99', nickname: '', clientIds: [99], channelIds: [] }
test.each<{ what: string; begin(): void; end(): void }>([
  { what: 'a mute', begin: () => voice.setMuted(true), end: () => voice.setMuted(false) },
  {
    what: 'a whisper',
    begin() {
      voice.startWhisper(whisper)
      voice.setWhisperHeld(true)
    },
    end: () => voice.setWhisperHeld(false),
  },
])('after the key $what counts at once, and nothing of what follows it is heard', ({ begin, end }) => {
  voice.setOptions({ ...DEFAULT_VOICE_OPTIONS, pttDelaySec: 2 })
  voice.setPttHeld(true)
  voice.setPttHeld(false)
  begin()
  expect(gate.openFor).not.toBe('channel')
  end()
  expect(gate.openFor).toBeNull()
  expect(gate.heardBy.filter((audience) => audience === 'channel')).toHaveLength(1)
})

const steps = {
  mute: () => voice.setMuted(true),
  unmute: () => voice.setMuted(false),
  deafen: () => voice.setDeafened(true),
  undeafen: () => voice.setDeafened(false),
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
  const stopSound = vi.spyOn(voice, 'stopTransmitSound')
  voice.setPttHeld(true)
  voice.setPttHeld(false)
  expect(stopSound).not.toHaveBeenCalled()
  voice.setMuted(true)
  expect(stopSound).toHaveBeenCalled()
})

test('whoever is away stays silent, whatever a page believes', async () => {
  alwaysOn()
  const stopSound = vi.spyOn(voice, 'stopTransmitSound')
  await registry.connections.setAway({ away: true })
  expect([gate.openFor, gate.isDeafened]).toEqual([null, true])
  expect(stopSound).toHaveBeenCalled()

  const told = states().length
  voice.setMuted(false)
  voice.setDeafened(false)
  expect(states().slice(told)).toMatchObject([{ muted: true, deafened: true }, { muted: true }])
  expect(gate.openFor).toBeNull()
  await registry.connections.setAway({ away: false })
  expect(gate.openFor).toBe('channel')
})

test('what is said on one server is not heard on the next', async () => {
  const home = registry.connections.getActiveConnectionId()!
  const rebound = vi.fn()
  voice.onVoiceRebound(rebound)
  voice.setPttHeld(true)
  servers.push(await startVoiceServer())
  await registry.enter(servers[1]!, { newTab: true })
  // The new tab has the microphone, but the key was pressed for the other one.
  expect([voice.servedSession()!.connectionId === home, gate.openFor]).toEqual([false, null])
  voice.setPttHeld(true)
  expect(gate.openFor).toBe('channel')

  await registry.connections.disconnect()
  expect([voice.servedSession()!.connectionId, gate.openFor]).toEqual([home, null])
  await soon(() => expect(rebound).toHaveBeenCalledTimes(2))
  await registry.connections.disconnect()
  voice.setPttHeld(true)
  expect(gate.openFor).toBeNull()
})

test('a key that is let go while the devices go over to another server opens nothing', async () => {
  const bind = voice.ensureNativeVoiceController
  const { promise, resolve } = Promise.withResolvers<void>()
  voice.ensureNativeVoiceController = async () => {
    await promise
    return bind()
  }
  servers.push(await startVoiceServer())
  await registry.enter(servers[1]!, { newTab: true })
  voice.setPttHeld(true)
  voice.setPttHeld(false)
  resolve()
  await soon(() => expect(voice.isServingTab()).toBe(true))
  await voice.syncNativeSend()
  expect(gate.heardBy).toEqual([])
})

test('pages send only what may be heard', () => {
  const sendVoiceFrame = vi.fn()
  Object.assign(voice, { usesNativeVoice: () => false, sendVoiceFrame })
  const frame = { codec: 4, data: new Uint8Array([1]) }
  voice.sendFrame(frame)
  voice.setPttHeld(true)
  voice.sendFrame(frame)
  Object.assign(voice, { usesNativeVoice: () => true })
  voice.sendFrame(frame)
  expect(sendVoiceFrame).toHaveBeenCalledExactlyOnceWith(frame, 'channel')
})
