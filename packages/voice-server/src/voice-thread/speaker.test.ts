import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createEars, createSpeaker } from './speaker.ts'
import { testClient } from './testing.ts'

beforeEach(() => void vi.useFakeTimers({ toFake: ['performance'] }))
afterEach(() => void vi.useRealTimers())

/** What share of their frames is heard when all of them talk for ten seconds, by their names. */
function talk(people: { name: string; crowd: string; channelId: number; frames: number; bytes: number }[]) {
  const earsOf = createEars()
  const heard: Record<string, number> = {}
  const speakers = people.map(({ name, crowd, channelId, frames, bytes }) => {
    const client = testClient(0, { channelId, crowd })
    const speaker = createSpeaker(client, {
      earsOf,
      mayTalk: () => true,
      audienceOf: () => ({ speaker: client, listeners: new Set() }),
      findWhisperListeners: async () => new Set(),
      whisperedToNobody() {},
      spoke() {},
      pass() {
        heard[name] = (heard[name] ?? 0) + 1 / (frames * 10)
      },
    })
    return { speaker, frames, bytes, said: 0 }
  })
  for (let ms = 0; ms < 10_000; ms += 10) {
    for (const one of speakers) {
      while (one.said < (ms / 1000) * one.frames) {
        const voice = Buffer.alloc(one.bytes)
        voice.writeUInt16BE(one.said, 1)
        one.speaker.speak(voice, performance.now(), false)
        one.said += 1
      }
    }
    vi.advanceTimersByTime(10)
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

test('48 people behind one address talk in pairs, and eight of them at once where all are', () => {
  const { Ada, pupils } = talk([friend, ...school((at) => 2 + Math.floor(at / 2)), ...school(() => 1, 8)])
  expect(Ada).toBeCloseTo(1, 1)
  expect(pupils).toBeGreaterThan(55)
})

test('48 who flood a channel from one address are heard as a few people are', () => {
  const flood = school(() => 1).map((pupil) => ({ ...pupil, frames: 100, bytes: 300 }))
  const { Ada, pupils } = talk([friend, ...flood])
  expect(Ada).toBeCloseTo(1, 1)
  expect(pupils).toBeLessThan(5)
})
