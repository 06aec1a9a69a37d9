import { setTimeout as delay } from 'node:timers/promises'
import type { AudioNews, HeardFrame } from '../src/messages.ts'
import { createSoundLoop } from '../src/sound-loop.ts'
import { memoryDevices } from '../src/testing/memory-devices.ts'
import { createFarSpeaker } from '../src/testing/speech.ts'

const SECONDS = 60
const FRAMES = 50 * SECONDS
const CLIP_FRAMES = 500

/** What the audio thread has to do while people talk, and we too. */
export default async function () {
  const clips = Array.from({ length: 25 }, (_, at) => recordClip(at + 1))
  const shares: number[] = []
  // The first round only warms up.
  for (const people of [25, 0, 5, 25]) shares.push(await measure(clips.slice(0, people)))
  const [, alone, few, many] = shares
  return [
    { name: 'the audio thread while nobody talks', value: alone!, unit: '% of a core', aim: 'under 1 %' },
    { name: 'while 5 people and we talk', value: few!, unit: '% of a core', aim: 'under 12 %' },
    { name: 'while 25 people and we talk', value: many!, unit: '% of a core', aim: 'under 20 %' },
  ]
}

async function measure(clips: HeardFrame[][]): Promise<number> {
  const { clock, mouth, openSoundSystem } = memoryDevices()
  mouth.sound = murmur(100)
  const news = new Proxy({}, { get: () => () => {} }) as AudioNews
  const loop = createSoundLoop({ now: clock.now, news, loadBackend: async () => openSoundSystem })
  await loop.set_capture_device('mouth')
  await loop.set_playback_device('ears')
  loop.configure_microphone({
    volume: 1,
    voiceActivation: null,
    noiseSuppressionStrength: 100,
    autoGain: true,
    echoCancellation: false,
  })
  loop.bind({ say: () => {} }, 1)
  for (const [at] of clips.entries())
    loop.register_client(at + 1, { volume: 1, latencyMs: null, isLevelled: true }, 0)
  if (clips.length > 0) await loop.open_gate({ audience: 'channel', decision: 1 }, 0)

  // The noise suppression loads meanwhile.
  await delay(500)
  const before = process.cpuUsage()
  for (let count = 0; count < FRAMES; count += 1) {
    for (const clip of clips) loop.heard({ ...clip[count % CLIP_FRAMES]!, count })
    clock.run(20)
  }
  const { user, system } = process.cpuUsage(before)
  await loop.end()
  return (100 * (user + system)) / 1e6 / SECONDS
}

function recordClip(clientId: number): HeardFrame[] {
  const far = createFarSpeaker(clientId, murmur(90 + 10 * clientId), 4)
  return Array.from({ length: CLIP_FRAMES }, (_, count) => far.say(count))
}

/** As hard for a codec as a voice is: some tones in syllables, and breath. A second of it comes again and again. */
function murmur(hertz: number): (block: Float32Array) => void {
  const second = Float32Array.from({ length: 48_000 }, (_, at) => {
    const turn = (2 * Math.PI * at) / 48_000
    const syllable = Math.max(0, Math.sin(3 * turn))
    let sample = 0.02 * (Math.random() - 0.5)
    for (let tone = 1; tone < 12; tone += 1) sample += (0.1 / tone) * syllable * Math.sin(hertz * tone * turn)
    return sample
  })
  let at = 0
  return (block) => {
    for (let index = 0; index < block.length; index += 2) {
      block[index] = block[index + 1] = second[at]!
      at = (at + 1) % second.length
    }
  }
}
