import { setTimeout as delay } from 'node:timers/promises'
import { soon } from '@brondal/shared/testing/soon.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { openEvening } from '../../voice/server/testing.ts'
import { createVoiceService } from '../../voice/service.ts'
import { createSounds } from './sounds.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))
beforeEach(() => {
  for (const method of ['info', 'warn', 'debug'] as const) vi.spyOn(console, method).mockReturnValue()
})

test('plugins leave room for other sounds, and none repeats once it is stopped', async () => {
  const { voice, engine } = await openEvening()
  let played = 0
  engine.playback_sound = async () => {
    played += 1
  }
  const { playSound, stopSound, stopSounds } = createSounds(createVoiceService(voice))
  const begin = (handle: string) => playSound('away_activated', { handle, loop: true }, 'bells')
  const begun = await Promise.allSettled(['a', 'b', 'c', 'd', 'e'].map(begin))
  expect(begun.map(({ status }) => status).sort()).toEqual([...Array(4).fill('fulfilled'), 'rejected'])
  await expect(begin('f')).rejects.toThrow('wiederholen schon 4 Sounds')

  stopSounds('bells')
  await Promise.all([begin('a'), begin('a'), begin('a')])
  await soon(() => expect(played).toBeGreaterThan(10))
  await stopSound('a', 'bells')
  played = 0
  await delay(300)
  expect(played).toBe(0)
})

test('what others hear of a plugin ends with it, and with no other', async () => {
  const { voice, engine } = await openEvening()
  const transmitSound = vi.fn(async () => {})
  const stopTransmitSound = vi.fn()
  Object.assign(engine, { transmit_sound: transmitSound, stop_transmit_sound: stopTransmitSound })
  const sounds = createSounds(createVoiceService(voice))
  await sounds.playTransmitSound('song.wav', {}, 'radio')
  transmitSound.mockRejectedValueOnce(new Error('no such file'))
  await expect(sounds.playTransmitSound('horn.wav', {}, 'horns')).rejects.toThrow('nicht verfügbar')
  sounds.stopSounds('horns')
  expect(stopTransmitSound).not.toHaveBeenCalled()
  sounds.stopSounds('radio')
  expect(stopTransmitSound).toHaveBeenCalledOnce()
})
