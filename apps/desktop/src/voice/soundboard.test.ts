/*
 * Runs the soundboard in a connected evening whose engine has its two play functions replaced by
 * mocks, so tests check what the engine is asked to play. They cover how options are filled in and
 * limited, which text each refusal carries, and what becomes of a sound that is called off while
 * the engine opens. Every test opens its own evening.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { shutdown } from './controller/lifecycle.ts'
import { setMuted } from './muting.ts'
import { openEvening } from './server/testing.ts'
import { playLocalSound, playTransmitSound, stopTransmitSound } from './soundboard.ts'
import type { Voice } from './voice.ts'
import { setWhisperHeld, startWhisper } from './whisper/hold.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))
beforeEach(() => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // Some scenes set BRD_VOICE, which would otherwise stay set for the tests after them.
  onTestFinished(() => void vi.unstubAllEnvs())
  for (const method of ['info', 'warn', 'debug'] as const) vi.spyOn(console, method).mockReturnValue()
})

/** Somebody who is connected and may speak, with all that the audio thread is to play. */
async function open() {
  const evening = await openEvening()
  const played = vi.fn(async () => {})
  const transmitted = vi.fn(async () => {})
  Object.assign(evening.engine, { playback_sound: played, transmit_sound: transmitted })
  return { ...evening, played, transmitted }
}

// Volume 7 is cut to 1. Text that is no number becomes 0, and such a sound is still handed to the
// engine, only silent.
test.each([
  { chosen: {}, played: { volume: 1, hearLocal: true, muteMic: false } },
  {
    chosen: { volume: 7, hearLocal: false, muteMic: true },
    played: { volume: 1, hearLocal: false, muteMic: true },
  },
  { chosen: { volume: 'loud' as never }, played: { volume: 0, hearLocal: true, muteMic: false } },
])('a sound for others with $chosen is played with $played', async ({ chosen, played }) => {
  const { voice, transmitted } = await open()
  await playTransmitSound(voice, { path: ' horn.wav ', ...chosen })
  expect(transmitted).toHaveBeenCalledExactlyOnceWith({ file: 'horn.wav', audience: 'channel', ...played })
})

type Scene = Awaited<ReturnType<typeof open>>
// The change is made after the evening has opened and before the sound is asked for. The text in
// says need only be part of the message.
test.each<{ when: string; change(scene: Scene): unknown; says: string; path?: string }>([
  { when: 'no file is named', change: () => {}, path: ' ', says: 'Soundpfad fehlt' },
  {
    when: 'people are away',
    change: ({ connections }) => connections.setAway({ away: true }),
    says: 'Away aktiv — kein Soundboard-Senden',
  },
  {
    when: 'the microphone is muted',
    change: ({ voice }) => setMuted(voice, true),
    says: 'Mikrofon stumm — Soundboard sendet nicht',
  },
  {
    when: 'pages play the voices',
    change: () => vi.stubEnv('BRD_VOICE', 'web'),
    says: 'Native Voice nicht aktiv',
  },
  {
    when: 'the engine does not open',
    // The shutdown comes first, since a controller that is already initialised would be used
    // without calling initialize again.
    async change({ voice, engine }) {
      await shutdown(voice.controller)
      engine.initialize = () => Promise.reject(new Error('no memory'))
    },
    says: 'Native Voice nicht bereit',
  },
  {
    when: 'a whisper finds nobody',
    // The target names no clients, and a channel that nobody has entered. The microphone is open
    // and the controller ready, so it is the missing audience that refuses the sound.
    change({ voice }) {
      startWhisper(voice, { userId: 'u-99', nickname: '', clientIds: [], channelIds: [99] })
      setWhisperHeld(voice, true)
    },
    says: 'Niemand hört das Flüstern',
  },
])('nobody else hears a sound when $when', async ({ change, says, path = 'horn.wav' }) => {
  const scene = await open()
  await change(scene)
  await expect(playTransmitSound(scene.voice, { path })).rejects.toThrow(says)
  expect(scene.transmitted).not.toHaveBeenCalled()
})

test.each([
  { when: 'is stopped', change: stopTransmitSound },
  { when: 'comes from somebody who mutes themselves', change: (voice: Voice) => setMuted(voice, true) },
])('a sound that $when while the engine opens is never heard', async ({ change }) => {
  const { voice, transmitted } = await open()
  await shutdown(voice.controller)
  // Not awaited, so that the change happens while the request waits for its controller.
  const playing = playTransmitSound(voice, { path: 'horn.wav' })
  change(voice)
  // This also asserts that the promise does not reject. Muting therefore has to outdate the
  // request, since the second check for listeners would throw.
  await playing
  expect(transmitted).not.toHaveBeenCalled()
})

test('a sound for oneself needs a volume and an engine', async () => {
  const { voice, played } = await open()
  await playLocalSound(voice, { path: 'hello.wav', volume: 0.2, mayOverlap: false })
  vi.stubEnv('BRD_VOICE', 'web')
  // Volume 0 returns before an engine is asked for, so it resolves even here. The next call has
  // the default volume 1 and fails.
  await playLocalSound(voice, { path: 'hello.wav', volume: 0 })
  await expect(playLocalSound(voice, { path: 'hello.wav' })).rejects.toThrow('Native-Wiedergabe nicht bereit')
  expect(played).toHaveBeenCalledExactlyOnceWith('hello.wav', 0.2, false)
})
