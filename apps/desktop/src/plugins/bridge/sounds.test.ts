import { setTimeout as delay } from 'node:timers/promises'
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test, vi } from 'vitest'
import type { AppVoice } from '../../voice/service.ts'
import { createSounds } from './sounds.ts'

test('plugins leave room for other sounds, and none repeats once it is stopped', async () => {
  let played = 0
  const voice = {
    async playLocalSound() {
      played += 1
    },
  } as unknown as AppVoice
  const { playSound, stopSound, stopSounds } = createSounds(voice)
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
  const playTransmitSound = vi.fn(async () => {})
  const stopTransmitSound = vi.fn()
  const sounds = createSounds({ playTransmitSound, stopTransmitSound } as Partial<AppVoice> as AppVoice)
  await sounds.playTransmitSound('song.wav', {}, 'radio')
  playTransmitSound.mockRejectedValueOnce(new Error('no such file'))
  await expect(sounds.playTransmitSound('horn.wav', {}, 'horns')).rejects.toThrow('no such file')
  sounds.stopSounds('horns')
  expect(stopTransmitSound).not.toHaveBeenCalled()
  sounds.stopSounds('radio')
  expect(stopTransmitSound).toHaveBeenCalledOnce()
})
