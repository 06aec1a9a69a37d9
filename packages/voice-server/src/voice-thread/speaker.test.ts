import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createEars, createSpeaker } from './speaker.ts'
import { testClient } from './testing.ts'

beforeEach(() => void vi.useFakeTimers({ toFake: ['performance'] }))
afterEach(() => void vi.useRealTimers())

/** Who hears a whisper, the hall of the test says. */
const NO_NAMES = Buffer.alloc(4)

type Talker = { name: string; crowd: string; channelId: number; frames: number; bytes: number }

/** What share of their frames somebody hears when all of them talk for ten seconds, by their names. */
async function talk(people: Talker[], way: 'speak' | 'whisper' = 'speak') {
  const listeners = new Set([testClient(1)])
  const earsOf = createEars()
  const heard: Record<string, number> = {}
  const speakers = people.map(({ name, crowd, channelId, frames, bytes }) => {
    const client = testClient(0, { channelId, crowd })
    const speaker = createSpeaker(client, {
      earsOf,
      mayTalk: () => true,
      audienceOf: () => ({ speaker: client, listeners }),
      findWhisperListeners: async () => listeners,
      whisperedToNobody() {},
      spoke() {},
      pass({ listeners: audience }, isEnd) {
        heard[name] = (heard[name] ?? 0) + audience.listeners.size / (frames * 10)
        heard.ends = (heard.ends ?? 0) + Number(isEnd)
      },
    })
    return { speaker, frames, bytes, said: 0 }
  })
  for (let ms = 0; ms < 10_000; ms += 10) {
    for (const one of speakers) {
      while (one.said < (ms / 1000) * one.frames) {
        const voice = Buffer.alloc(one.bytes)
        voice.writeUInt16BE(one.said, 1)
        const body = way === 'whisper' ? Buffer.concat([NO_NAMES, voice]) : voice
        one.speaker[way](body, performance.now(), false)
        one.said += 1
      }
    }
    await vi.advanceTimersByTimeAsync(10)
  }
  return heard
}
const friend = { name: 'Ada', crowd: 'home', channelId: 1, frames: 50, bytes: 160 }
const school = (channelOf: (pupil: number) => number, count = 48) =>
  Array.from({ length: count }, (_, at) => ({
    ...friend,
    name: 'pupils',
    crowd: 'school',
    channelId: channelOf(at),
  }))

test('48 people behind one address talk in pairs, and eight of them at once where all are', async () => {
  const { Ada, pupils } = await talk([
    friend,
    ...school((at) => 2 + Math.floor(at / 2)),
    ...school(() => 1, 8),
  ])
  expect(Ada).toBeCloseTo(1, 1)
  expect(pupils).toBeGreaterThan(55)
})

test('48 who flood a channel from one address are heard as a few people are', async () => {
  const flood = school(() => 1).map((pupil) => ({ ...pupil, frames: 100, bytes: 300 }))
  const { Ada, pupils } = await talk([friend, ...flood])
  expect(Ada).toBeCloseTo(1, 1)
  expect(pupils).toBeLessThan(5)
})

test('whispers of a raid are all heard; those of strangers without end leave room for what friends say', async () => {
  const guests = (count: number) =>
    Array.from({ length: count }, (_, at) => ({ ...friend, name: 'guests', crowd: `203.0.113.${at}` }))
  expect((await talk(guests(12), 'whisper')).guests).toBeCloseTo(12, 1)
  const { Ada, guests: strangers } = await talk([friend, ...guests(60)], 'whisper')
  expect(Ada).toBeCloseTo(1, 1)
  expect(strangers).toBeLessThan(20)
})

test('an end that somebody says all the time is hardly ever said again', async () => {
  const { ends } = await talk([{ ...friend, frames: 100, bytes: 3 }])
  expect(ends).toBeLessThan(30)
})
