import { expect, onTestFinished, test } from 'vitest'
import type { AudioNews, ListeningSettings } from './messages.ts'
import { createSoundLoop } from './sound-loop.ts'
import { memoryDevices } from './testing/memory-devices.ts'
import { loudness, tone } from './testing/sounds.ts'
import { createFarSpeaker } from './testing/speech.ts'

const ADA = 7
const NOTHING: ListeningSettings = {
  ownClicks: false,
  otherClicks: false,
  comfortNoiseDb: null,
  monoSound: 'stereo',
}

/** Somebody on a server, where Ada has something to say. */
async function listen(settings: Partial<ListeningSettings>) {
  const { clock, mouth, ears, openSoundSystem } = memoryDevices()
  const news = new Proxy({}, { get: () => () => {} }) as AudioNews
  const loop = createSoundLoop({ now: clock.now, news, loadBackend: async () => openSoundSystem })
  onTestFinished(loop.end)
  await loop.set_capture_device('mouth')
  await loop.set_playback_device('ears')
  loop.configure_listening({ ...NOTHING, ...settings })
  loop.bind({ say() {} }, 1)
  loop.register_client(ADA, { volume: 1, latencyMs: 80 }, 0)
  mouth.sound = tone(300)

  let loudest = 0
  ears.sound = (block) => {
    loudest = Math.max(loudest, loudness(block))
  }
  return {
    loop,
    /** How loud the loudest 10 ms of it are. */
    hear(ms: number): number {
      loudest = 0
      clock.run(ms)
      return loudest
    },
    /** Ada opens her microphone for so long, and says nothing. */
    openFarMicrophone(ms: number): void {
      const far = createFarSpeaker(ADA, () => {})
      for (let count = 0; count < ms / 20; count += 1)
        clock.later(20 * count, () => loop.heard(far.say(count)))
      clock.later(ms, () => loop.heard(far.end(ms / 20)))
    },
  }
}

test.each([
  { settings: {}, own: false, others: false },
  { settings: { ownClicks: true }, own: true, others: false },
  { settings: { otherClicks: true }, own: false, others: true },
])('with $settings, clicks tell of the own microphone: $own, of others: $others', async (row) => {
  const { loop, hear, openFarMicrophone } = await listen(row.settings)
  const clicks = (ms: number) => hear(ms) > 0.01
  await loop.open_gate({ audience: 'channel', decision: 1 }, 0)
  expect([clicks(100), clicks(400)]).toEqual([row.own, false])
  loop.close_gate(2)
  expect([clicks(100), clicks(400)]).toEqual([row.own, false])
  openFarMicrophone(500)
  expect([clicks(200), clicks(250), clicks(300)]).toEqual([row.others, false, row.others])
})

test('a soft noise fills the silence on a server, and gives way to whoever speaks', async () => {
  const { loop, hear, openFarMicrophone } = await listen({ comfortNoiseDb: -40 })
  hear(1000)
  expect(hear(1000)).toBeCloseTo(0.01, 2)
  openFarMicrophone(2000)
  hear(1000)
  expect(hear(500)).toBeLessThan(0.001)
  hear(1000)
  expect(hear(1000)).toBeGreaterThan(0.005)
  loop.set_deafened(true)
  hear(100)
  expect(hear(1000)).toBe(0)
  loop.set_deafened(false)
  expect(hear(1000)).toBeGreaterThan(0.005)
  loop.bind(null, 2)
  hear(100)
  expect(hear(1000)).toBe(0)
})
