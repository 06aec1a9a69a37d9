import { expect, onTestFinished, test, vi } from 'vitest'
import type { HeardFrame } from '../messages.ts'
import type { SoundCore } from '../sound.ts'
import { createSpeakers } from '../speakers.ts'
import { memoryDevices } from '../testing/memory-devices.ts'
import { loudness, tone } from '../testing/sounds.ts'
import { createFarSpeaker } from '../testing/speech.ts'
import { createPlayers } from './players.ts'

const ADA = 7
const PLAYBACK = { volume: 1, latencyMs: 180 }

/** Speakers on which people of a server are heard. */
async function listen() {
  const { clock, ears, openSoundSystem } = memoryDevices()
  const counts: Record<string, number> = {}
  const states: string[] = []
  const news = {
    counted: (more: object) => {
      for (const key of Object.keys(more)) counts[key] = (counts[key] ?? 0) + 1
    },
    player_changed: (id: number, state: number, isWhispering: boolean) =>
      states.push(
        `${id} ${['buffering', 'playing', 'stopping', 'stopped'][state]}${isWhispering ? ' whispering' : ''}`,
      ),
  }
  const core = { now: clock.now, news, speakers: new Set(), taps: new Set() } as unknown as SoundCore
  const speakers = createSpeakers(core)
  onTestFinished(speakers.close)
  const players = createPlayers(core)
  const stream = await openSoundSystem(() => {}).openOutput('ears', speakers.fill, () => {})
  await stream.start()

  /** From when to when something could be heard. */
  const heard: [from: number, to: number][] = []
  ears.sound = (block) => {
    // What fades away within the last block counts no more.
    if (loudness(block) < 0.1) return
    const last = heard.at(-1)
    if (last?.[1] === clock.now()) last[1] += 10
    else heard.push([clock.now(), clock.now() + 10])
  }
  return { clock, core, ears, players, heard, counts, states }
}

type Listening = Awaited<ReturnType<typeof listen>>

/** Ada speaks from one time to another, and each frame is on its way for a while, or for ever. */
function speak(
  { clock, players }: Listening,
  from: number,
  to: number,
  travelMs: (spokenAt: number) => number = () => 0,
) {
  const far = createFarSpeaker(ADA, tone(440))
  const send = (at: number, frame: HeardFrame) => {
    const delayMs = at + travelMs(at) - clock.now()
    if (delayMs < Infinity) clock.later(delayMs, () => players.heard(frame))
  }
  for (let at = from; at < to; at += 20) send(at, far.say(at / 20))
  send(to, far.end(to / 20))
}

test.each<{
  when: string
  said: [from: number, to: number][]
  travelMs?: (spokenAt: number) => number
  heard: [from: number, to: number][]
  counts?: Record<string, number>
}>([
  { when: 'somebody says one short word', said: [[0, 60]], heard: [[180, 240]] },
  {
    when: 'there are pauses',
    said: [
      [0, 200],
      [300, 500],
      [2000, 2100],
    ],
    heard: [
      [180, 380],
      [480, 680],
      [2180, 2280],
    ],
  },
  {
    when: 'every fifth frame gets lost',
    said: [[0, 1000]],
    travelMs: (at) => (at % 100 === 40 ? Infinity : 0),
    heard: [[180, 1180]],
    counts: { lost: 10 },
  },
  {
    when: 'frames overtake each other',
    said: [[0, 1000]],
    travelMs: (at) => (at % 80 === 0 ? 0 : 50),
    heard: [[180, 1180]],
    counts: { reorder: 24 },
  },
  {
    when: 'the network is silent for a moment',
    said: [[0, 1000]],
    travelMs: (at) => (at > 400 && at < 650 ? 650 - at : 0),
    heard: [[180, 1210]],
  },
])('what is heard when $when', async ({ said, travelMs, heard, counts = {} }) => {
  const listening = await listen()
  listening.players.register_client(ADA, PLAYBACK, 0)
  for (const [from, to] of said) speak(listening, from, to, travelMs)
  listening.clock.run(4000)
  expect(listening.heard).toEqual(heard)
  expect(listening.counts).toEqual(counts)
})

test('only who was introduced is heard, and a client id may be given out again', async () => {
  const listening = await listen()
  const { clock, players, heard, states } = listening
  const isHeard = (durationMs: number) => {
    heard.length = 0
    clock.run(durationMs)
    return heard.length > 0
  }
  speak(listening, 0, 10_000)
  expect(isHeard(1000)).toBe(false)
  players.register_client(ADA, PLAYBACK, 0)
  expect(isHeard(100)).toBe(true)

  players.left(ADA, 5)
  expect(isHeard(500)).toBe(false)
  // The main thread has not read of it yet, and means the one who left.
  players.register_client(ADA, PLAYBACK, 4)
  expect(isHeard(500)).toBe(false)
  players.unregister_client(ADA)
  players.register_client(ADA, PLAYBACK, 5)
  expect(isHeard(100)).toBe(true)

  // It may also arrive after the introduction of whoever has the id since.
  players.register_client(ADA, PLAYBACK, 9)
  players.left(ADA, 8)
  expect(isHeard(500)).toBe(true)

  players.unregisterAll()
  expect(isHeard(500)).toBe(false)
  const said = ['7 buffering', '7 playing', '7 stopped']
  expect(states).toEqual([...said, ...said, ...said])
})

test('whoever is turned off or unheard by a deafened one is silent at once, and comes back', async () => {
  const listening = await listen()
  const { clock, players, heard } = listening
  const turns = [
    [() => players.set_deafened(true), () => players.set_deafened(false)],
    [
      () => players.register_client(ADA, { ...PLAYBACK, volume: 0 }, 0),
      () => players.register_client(ADA, PLAYBACK, 0),
    ],
  ] as const
  players.register_client(ADA, PLAYBACK, 0)
  speak(listening, 0, 10_000)
  clock.run(500)
  for (const [silence, bringBack] of turns) {
    silence()
    heard.length = 0
    clock.run(1000)
    expect(heard).toEqual([])
    bringBack()
    clock.run(300)
    expect(heard).toHaveLength(1)
  }
})

test.each([
  { where: 'right here', pan: 0, left: 1, right: 1 },
  { where: 'on the left', pan: -1, left: 1.4, right: 0.22 },
  { where: 'half on the right', pan: 0.5, left: 0.64, right: 1.26 },
])('somebody $where is heard there, and moves without a step', async ({ pan, left, right }) => {
  const listening = await listen()
  const { clock, ears, players } = listening
  players.register_client(ADA, { ...PLAYBACK, volume: 0.5 }, 0)
  speak(listening, 0, 10_000)
  clock.run(500)
  let last = 0
  let largestStep = 0
  const sides = [0, 0]
  ears.sound = (block) => {
    block.forEach((sample, at) => {
      sides[at % 2] = Math.max(sides[at % 2]!, Math.abs(sample))
      if (at % 2) return
      largestStep = Math.max(largestStep, Math.abs(sample - last))
      last = sample
    })
  }
  clock.run(20)
  largestStep = 0
  players.register_client(ADA, { ...PLAYBACK, volume: 0.5, pan }, 0)
  clock.run(20)
  // No more than the tone itself rises from one sample to the next.
  expect(largestStep).toBeLessThan(0.02)
  sides.fill(0)
  clock.run(100)
  expect(sides[0]! / 0.15).toBeCloseTo(left, 1)
  expect(sides[1]! / 0.15).toBeCloseTo(right, 1)
})

test('with the playback switched off no voice is heard, deafened or not', async () => {
  vi.stubEnv('QUORV_DISABLE_VOICE_PLAYBACK', '1')
  onTestFinished(() => void vi.unstubAllEnvs())
  const listening = await listen()
  listening.players.set_deafened(false)
  listening.players.register_client(ADA, PLAYBACK, 0)
  speak(listening, 0, 1000)
  listening.clock.run(2000)
  expect(listening.heard).toEqual([])
})

test('a server that invents people costs little', async () => {
  const { clock, core, players } = await listen()
  const frame = createFarSpeaker(1, tone(440)).say(0)
  for (let clientId = 1; clientId <= 1000; clientId += 1) players.heard({ ...frame, clientId })
  for (let clientId = 1; clientId <= 1000; clientId += 1) players.register_client(clientId, PLAYBACK, 0)
  expect(core.speakers.size).toBe(50)
  for (let clientId = 1; clientId <= 1000; clientId += 1) players.heard({ ...frame, clientId })
  expect(core.speakers.size).toBe(100)
  clock.run(5000)
  expect(core.speakers.size).toBe(0)
})
