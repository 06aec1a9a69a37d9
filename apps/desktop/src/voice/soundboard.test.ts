import { expect, test, vi } from 'vitest'
import type { Voice } from './contract.ts'
import { createSoundboard } from './soundboard.ts'

/** Somebody who is connected and may speak. */
function open() {
  const controller = {
    playLocalSoundFile: vi.fn(async () => {}),
    playTransmitSoundFile: vi.fn(async () => {}),
    stopTransmitSound: vi.fn(),
  }
  const connection = { isAway: () => false, getTransmitConnectionId: (): string | null => 'tab' }
  const service = {
    usesNativeVoice: () => true,
    ensureNativeVoiceController: async (): Promise<typeof controller | null> => controller,
    ensureSharedNativeVoice: async (): Promise<typeof controller | null> => controller,
    getSharedNativeVoice: () => controller,
    speechAudience: (): object | 'channel' | null => 'channel',
  }
  const soundboard = createSoundboard({ connection, service } as unknown as Voice)
  return { controller, connection, service, soundboard }
}

test.each([
  { chosen: {}, played: { volume: 1, hearLocal: true, muteMic: false } },
  {
    chosen: { volume: 7, hearLocal: false, muteMic: true },
    played: { volume: 1, hearLocal: false, muteMic: true },
  },
  { chosen: { volume: 'loud' as never }, played: { volume: 0, hearLocal: true, muteMic: false } },
])('a sound for others with $chosen is played with $played', async ({ chosen, played }) => {
  const { controller, soundboard } = open()
  await soundboard.playTransmitSound({ path: ' horn.wav ', ...chosen })
  expect(controller.playTransmitSoundFile).toHaveBeenCalledExactlyOnceWith({
    file: 'horn.wav',
    audience: 'channel',
    ...played,
  })
})

type Scene = ReturnType<typeof open>
test.each<{ when: string; change(scene: Scene): unknown; says: string; path?: string }>([
  { when: 'no file is named', change: () => {}, path: ' ', says: 'Soundpfad fehlt' },
  {
    when: 'people are away',
    change: ({ connection }) => Object.assign(connection, { isAway: () => true }),
    says: 'Away aktiv — kein Soundboard-Senden',
  },
  {
    when: 'the microphone is muted',
    change: ({ connection }) => Object.assign(connection, { getTransmitConnectionId: () => null }),
    says: 'Mikrofon stumm — Soundboard sendet nicht',
  },
  {
    when: 'pages play the voices',
    change: ({ service }) => Object.assign(service, { usesNativeVoice: () => false }),
    says: 'Native Voice nicht aktiv',
  },
  {
    when: 'the engine does not open',
    change: ({ service }) => Object.assign(service, { ensureNativeVoiceController: async () => null }),
    says: 'Native Voice nicht bereit',
  },
  {
    when: 'they mute themselves while it opens',
    change: ({ connection, service, controller }) =>
      Object.assign(service, {
        async ensureNativeVoiceController() {
          connection.getTransmitConnectionId = () => null
          return controller
        },
      }),
    says: 'Mikrofon stumm — Soundboard sendet nicht',
  },
  {
    when: 'a whisper finds nobody',
    change: ({ service }) => Object.assign(service, { speechAudience: () => null }),
    says: 'Niemand hört das Flüstern',
  },
])('nobody else hears a sound when $when', async ({ change, says, path = 'horn.wav' }) => {
  const scene = open()
  change(scene)
  await expect(scene.soundboard.playTransmitSound({ path })).rejects.toThrow(says)
  expect(scene.controller.playTransmitSoundFile).not.toHaveBeenCalled()
})

test('a sound that is stopped while the engine opens is never heard', async () => {
  const { controller, soundboard } = open()
  const playing = soundboard.playTransmitSound({ path: 'horn.wav' })
  soundboard.stopTransmitSound()
  await playing
  expect(controller.playTransmitSoundFile).not.toHaveBeenCalled()
})

test('a sound for oneself needs a volume and an engine', async () => {
  const { controller, service, soundboard } = open()
  await soundboard.playLocalSound({ path: 'hello.wav', volume: 0.2, mayOverlap: false })
  service.ensureSharedNativeVoice = async () => null
  await soundboard.playLocalSound({ path: 'hello.wav', volume: 0 })
  await expect(soundboard.playLocalSound({ path: 'hello.wav' })).rejects.toThrow(
    'Native-Wiedergabe nicht bereit',
  )
  expect(controller.playLocalSoundFile).toHaveBeenCalledExactlyOnceWith('hello.wav', 0.2, false)
})
