import { soon } from '@brondal/shared/testing/soon.ts'
import { CHANNELS, SAMPLE_RATE } from '@brondal/voice-engine/device.ts'
import { openSoundSystem } from '@brondal/voice-engine/devices/pulse.ts'
import { tone } from '@brondal/voice-engine/testing/sounds.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { hasPulseAudio, newSoundServer } from '../../../../scripts/pulseaudio.ts'
import { hum, median, toneLevels } from '../testing/headset-sounds.ts'
import { answerComputerSound } from './computer-sound.ts'

const [VOICE, GAME, MUSIC] = [400, 700, 1000]
const LOUD = expect.closeTo(0.27, 1)
const SILENT = expect.closeTo(0, 2)

test.runIf(hasPulseAudio())(
  'all programs are heard wherever they play, and our own voices never',
  async () => {
    const server = newSoundServer()
    onTestFinished(server.close)
    vi.stubEnv('PULSE_SERVER', server.address)
    expect((await answerComputerSound()).status).toBe(503)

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

    const { body } = await answerComputerSound()
    const reader = body!.getReader()
    const hears = (game: unknown, music: unknown) =>
      soon(async () => {
        const heard = await readHalfSecond(reader)
        const levels = [VOICE, GAME, MUSIC].map((hertz) => median(toneLevels(heard, hertz)))
        expect(levels).toEqual([SILENT, game, music])
      })
    await hears(LOUD, SILENT)
    await server.pactl('move-sink-input', game!, 'bert-ears')
    const stopMusic = hum(server.address, 'ada-ears', MUSIC)
    onTestFinished(stopMusic)
    await hears(LOUD, LOUD)
    stopGame()
    await hears(SILENT, LOUD)

    await reader.cancel()
    const recorders = () => server.pactl('list', 'short', 'source-outputs')
    await soon(async () => expect(await recorders()).not.toContain('float32le'))
  },
)

/** The left side, as 16-bit samples. */
async function readHalfSecond(reader: ReadableStreamDefaultReader<Uint8Array>): Promise<Int16Array> {
  const heard: number[] = []
  while (heard.length < SAMPLE_RATE / 2) {
    const { value } = await reader.read()
    const samples = new Float32Array(value!.buffer)
    for (let at = 0; at < samples.length; at += CHANNELS) heard.push(32_768 * samples[at]!)
  }
  return Int16Array.from(heard)
}
