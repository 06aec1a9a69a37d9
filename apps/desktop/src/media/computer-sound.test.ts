import { soon } from '@brondal/shared/testing/soon.ts'
import { recordComputerSound } from '@brondal/voice-engine/computer-sound/computer-sound.ts'
import { CHANNELS, SAMPLE_RATE } from '@brondal/voice-engine/device.ts'
import { openSoundSystem } from '@brondal/voice-engine/devices/pulse.ts'
import { tone } from '@brondal/voice-engine/testing/sounds.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { hasPulseAudio, newSoundServer } from '../../../../scripts/pulseaudio.ts'
import { hum, median, toneLevels } from '../testing/headset-sounds.ts'

const [VOICE, GAME, MUSIC] = [400, 700, 1000]
const LOUD = expect.closeTo(0.27, 1)
const SILENT = expect.closeTo(0, 2)
const HALF_SECOND_BYTES = (SAMPLE_RATE / 2) * CHANNELS * Float32Array.BYTES_PER_ELEMENT

test.runIf(hasPulseAudio())('programs are heard wherever they play, and our own voices never', async () => {
  const server = newSoundServer()
  onTestFinished(server.close)
  vi.stubEnv('PULSE_SERVER', server.address)
  expect(await recordComputerSound()).toBeNull()

  await server.start()
  await server.plugHeadset('ada')
  await server.plugHeadset('bert')
  const stopGame = hum(server.address, 'ada-ears', GAME)
  const [game] = await soon(async () => {
    const streams = await server.pactl('list', 'short', 'sink-inputs')
    expect(streams).not.toBe('')
    return streams.split('\t')
  })
  const ours = openSoundSystem(() => {})
  onTestFinished(ours.close)
  const speakers = await soon(() => ours.openOutput('ma-pulse-out:ada-ears', tone(VOICE), vi.fn()))
  await speakers.start()
  // The sound server itself plays our voice once more.
  await server.pactl('load-module', 'module-loopback', 'source=ada-ears.monitor', 'sink=bert-ears')

  const address = await recordComputerSound()
  expect((await fetch(new URL('/', address!))).status).toBe(404)
  const { body } = await fetch(address!)
  const reader = body!.getReader()
  let bytes = Buffer.alloc(0)
  const hears = (game: unknown, music: unknown) =>
    soon(async () => {
      while (bytes.length < HALF_SECOND_BYTES) bytes = Buffer.concat([bytes, (await reader.read()).value!])
      const heard = leftSide(bytes.subarray(0, HALF_SECOND_BYTES))
      bytes = bytes.subarray(HALF_SECOND_BYTES)
      const levels = [VOICE, GAME, MUSIC].map((hertz) => median(toneLevels(heard, hertz)))
      expect(levels).toEqual([SILENT, game, music])
    })
  await hears(LOUD, SILENT)
  // PulseAudio refuses it while it is still at work on those headsets.
  await soon(() => server.pactl('move-sink-input', game!, 'bert-ears'))
  onTestFinished(hum(server.address, 'ada-ears', MUSIC))
  await hears(LOUD, LOUD)
  stopGame()
  await hears(SILENT, LOUD)

  await reader.cancel()
  // Those of the sound server itself belong to no program.
  const ofPrograms = /^\d+\t\d+\t\d/m
  await soon(async () =>
    expect(await server.pactl('list', 'short', 'source-outputs')).not.toMatch(ofPrograms),
  )
})

const leftSide = (bytes: Uint8Array) =>
  Int16Array.from(
    new Float32Array(Uint8Array.from(bytes).buffer).filter((_, at) => at % CHANNELS === 0),
    toInt16,
  )
const toInt16 = (sample: number) => 32_767 * sample
