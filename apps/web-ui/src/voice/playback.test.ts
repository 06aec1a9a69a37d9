/*
 * Drives a whole engine over the devices of connectSoundDevices, and checks when, how loud and how
 * late frames are played. Fake timers and the audio clock both advance by hand, through pass.
 * Packets go in through send or say, and sound.played collects what came out, with its start on
 * the audio clock.
 */
import { createEncoder } from '@brondal/opus/encoder.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { connectSoundDevices } from '../testing/sound-devices.ts'
import { createWebAudioOpusEngine, type WebAudioOpusEngine } from './engine.ts'
import { FRAME_SAMPLES, SAMPLE_RATE } from './voice-format.ts'

const BOB = 5
const encoder = await createEncoder({ channels: 1, sampleRate: SAMPLE_RATE })
/** A steady tone for a second. */
const speech = Array.from({ length: 50 }, (_, frame) =>
  encoder.encodeFloat(
    Float32Array.from(
      { length: FRAME_SAMPLES },
      (_, at) => 0.3 * Math.sin((frame * FRAME_SAMPLES + at) / 20),
    ),
  ),
)
const silence = Array.from({ length: 50 }, () => encoder.encodeFloat(new Float32Array(FRAME_SAMPLES)))
const noise = [Uint8Array.of(255, 255, 255)]

let sound: ReturnType<typeof connectSoundDevices>
let engine: WebAudioOpusEngine
beforeEach(() => {
  // Must come before the engine is made, so that its release interval runs on the fake clock.
  vi.useFakeTimers({ now: 0 })
  sound = connectSoundDevices()
  engine = createWebAudioOpusEngine()
})
afterEach(async () => {
  await engine.close()
  expect(vi.getTimerCount()).toBe(0)
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

async function pass(ms: number): Promise<void> {
  // What is under way goes on first.
  await vi.advanceTimersByTimeAsync(0)
  // Both clocks move by the same time: the player measures silence with performance.now() and
  // plans starts on the audio clock.
  sound.clock.now += ms / 1000
  await vi.advanceTimersByTimeAsync(ms)
}

let spoken = 0
function send(words: Uint8Array[], from = BOB): void {
  engine.playFrame(from, words[spoken % words.length]!)
  spoken += 1
}

/** So many packets, one every 20 ms. Answers when each begins to sound, in milliseconds after the first packet. */
async function say(packets: number, words = speech): Promise<number[]> {
  const begin = sound.clock.now
  const before = sound.played.length
  for (let count = 0; count < packets; count += 1) {
    send(words)
    await pass(20)
  }
  return sound.played.slice(before).map(({ at }) => Math.round((at - begin) * 1000))
}

test('the first packets wait, and then one follows the other', async () => {
  expect(await say(4)).toEqual([])
  // Seven times for three packets: the fifth fills the buffer and brings along the four that
  // waited, beginning 40 ms ahead of the clock.
  expect(await say(3)).toEqual([40, 60, 80, 100, 120, 140, 160])
})

// Six packets sound until 240 ms, and the clock stands at 120 before the pause. After 150 ms it is
// 270, so the packet is 1.5 frames late: two made-up frames go first, at 15 and 35, and it follows
// at 55. At 600 ms the gap exceeds 500 ms, and buffering begins anew.
test.each([
  { pauseMs: 60, next: [60], what: 'goes on where the sound ends' },
  { pauseMs: 119, next: [15], what: 'comes at the last moment' },
  { pauseMs: 150, next: [15, 35, 55], what: 'has two frames before it that are made up' },
  { pauseMs: 190, next: [15, 35, 55, 75], what: 'has three' },
  { pauseMs: 400, next: [15, 35, 55, 75], what: 'never has more' },
  { pauseMs: 600, next: [], what: 'waits for others, like the very first' },
])('a packet after a pause of $pauseMs ms $what', async ({ pauseMs, next }) => {
  await say(6)
  await pass(pauseMs)
  expect(await say(1)).toEqual(next)
})

test('after the page has stood still, people are heard in time again', async () => {
  const lateMs = () => {
    const { at, seconds } = sound.played.at(-1)!
    return Math.round((at + seconds - sound.clock.now) * 1000)
  }
  await say(6)
  expect(lateMs()).toBe(120)
  for (let packet = 0; packet < 40; packet += 1) send(speech)
  await say(50)
  expect(lateMs()).toBeGreaterThan(300)
  // A loud frame is still taken with 20 frames ahead, so at most 21 of 20 ms each are planned.
  expect(lateMs()).toBeLessThanOrEqual(420)
  // Nobody misses a part of a pause.
  await say(20, silence)
  await say(20)
  // Silent frames are dropped while more than nine are ahead, five of buffer and four to spare,
  // which leaves at most ten.
  expect(lateMs()).toBeLessThanOrEqual(200)
})

test('each person is as loud as they were set, also after a long silence', async () => {
  /** Against how loud they speak, in steps of a half. */
  const volume = async () => {
    await say(10)
    return Math.round((2 * sound.played.at(-1)!.volume) / 0.212) / 2
  }
  expect(await volume()).toBe(1)
  engine.setMasterVolume(50)
  engine.setClientVolume(BOB, 300)
  expect(await volume()).toBe(1.5)
  engine.setClientVolume(BOB, 500)
  // 500 percent is held to 400, and half the master volume makes it 2.
  expect(await volume()).toBe(2)
  engine.setClientMuted(BOB, true)
  expect(await say(10)).toEqual([])

  await pass(60_000)
  expect(await say(10)).toEqual([])
  engine.setClientMuted(BOB, false)
  engine.setClientLatencyMs(BOB, 40)
  expect(await say(2)).toEqual([60, 80])
  expect(await volume()).toBe(2)
})

test('noise in place of speech harms nobody', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  expect(await say(10, noise)).toHaveLength(10)
  expect(warn).toHaveBeenCalledOnce()
  // Bob holds one of 200 places, so 199 strangers get in: their 995 frames and his ten make 1005.
  for (let stranger = 0; stranger < 1000; stranger += 1)
    for (let packet = 0; packet < 5; packet += 1) send(speech, 100 + stranger)
  await pass(20)
  expect(sound.played.length).toBeLessThan(1100)
})

test('whoever is heard first as the engine closes stays silent', async () => {
  for (let packet = 0; packet < 5; packet += 1) send(speech)
  // The voice is still opening here. Once it is there, the player has been released and frees the
  // decoder instead of playing.
  await engine.close()
  await pass(100)
  expect(sound.played).toEqual([])
})
