import { expect, onTestFinished, test, vi } from 'vitest'
import type { AudioNews, SpokenFrame } from './messages.ts'
import { createSoundLoop } from './sound-loop.ts'
import { memoryDevices } from './testing/memory-devices.ts'
import { loudness, tone } from './testing/sounds.ts'

type Devices = ReturnType<typeof memoryDevices>

/** Somebody at a machine of their own, whose clock may differ a little. */
async function join({ plugInput, plugOutput, openSoundSystem, clock }: Devices, id: number, clockPpm = 0) {
  const mouth = plugInput(`mouth ${id}`)
  const ears = plugOutput(`ears ${id}`)
  mouth.clockPpm = ears.clockPpm = clockPpm

  const news = new Proxy({}, { get: () => () => {} }) as AudioNews
  const loop = createSoundLoop({ now: clock.now, news, loadBackend: async () => openSoundSystem })
  onTestFinished(loop.end)
  await loop.set_capture_device(mouth.id)
  await loop.set_playback_device(ears.id)

  const heard = { blocks: 0, silentBlocks: 0 }
  ears.sound = (block) => {
    heard.blocks += 1
    if (loudness(block) < 0.1) heard.silentBlocks += 1
  }
  return { id, loop, mouth, heard }
}
type Person = Awaited<ReturnType<typeof join>>

/** What one says travels to the other, each frame in its own time. */
function connect({ clock }: Devices, speaker: Person, listener: Person): void {
  let unrest = 0
  speaker.loop.bind(
    {
      say({ audience, ...frame }) {
        unrest = (unrest * 7 + 11) % 50
        clock.later(20 + unrest, () =>
          listener.loop.heard({
            ...frame,
            clientId: speaker.id,
            isWhisper: audience !== 'channel',
            road: 'datagram',
          }),
        )
      },
    },
    1,
  )
}

test('a long speech has no gap, although no two sound cards agree on a second', async () => {
  const devices = memoryDevices()
  // They differ in a minute as much as others in twenty.
  const [fast, slow] = [await join(devices, 1, 2000), await join(devices, 2, -2000)]
  connect(devices, fast, slow)
  connect(devices, slow, fast)
  for (const { loop, mouth } of [fast, slow]) {
    mouth.sound = tone(440)
    await loop.open_gate({ audience: 'channel', decision: 1 }, 0)
  }
  fast.loop.register_client(slow.id, { volume: 1, latencyMs: 120 }, 0)
  slow.loop.register_client(fast.id, { volume: 1, latencyMs: 120 }, 0)

  devices.clock.run(1000)
  for (const { heard } of [fast, slow]) heard.silentBlocks = 0
  devices.clock.run(60_000)
  for (const { heard } of [fast, slow]) {
    expect(heard.blocks).toBeGreaterThan(5900)
    expect(heard.silentBlocks).toBe(0)
  }
})

test('on another server nobody from before is heard, and nobody hears us before we speak there', async () => {
  const devices = memoryDevices()
  const [ada, bert] = [await join(devices, 1), await join(devices, 2)]
  const { clock } = devices
  connect(devices, ada, bert)
  ada.mouth.sound = tone(440)
  bert.loop.register_client(ada.id, { volume: 1, latencyMs: 120 }, 0)
  await ada.loop.open_gate({ audience: 'channel', decision: 1 }, 0)
  clock.run(1000)
  expect(bert.heard.blocks - bert.heard.silentBlocks).toBeGreaterThan(80)

  const saidElsewhere: SpokenFrame[] = []
  ada.loop.bind({ say: (frame) => saidElsewhere.push(frame) }, 2)
  await ada.loop.open_gate({ audience: 'channel', decision: 1 }, 0)
  // What is still on its way is heard to its end.
  clock.run(300)
  bert.heard.silentBlocks = bert.heard.blocks = 0
  clock.run(1000)
  expect(bert.heard.silentBlocks).toBe(bert.heard.blocks)
  expect(saidElsewhere).toEqual([])

  await ada.loop.open_gate({ audience: 'channel', decision: 2 }, 0)
  clock.run(100)
  expect(saidElsewhere.length).toBeGreaterThan(2)

  // Bert goes to another server in the middle of a word.
  connect(devices, ada, bert)
  await ada.loop.open_gate({ audience: 'channel', decision: 2 }, 0)
  clock.run(500)
  bert.loop.bind(null, 1)
  bert.heard.silentBlocks = bert.heard.blocks = 0
  clock.run(500)
  expect(bert.heard.silentBlocks).toBe(bert.heard.blocks)
})

test('speakers rest when nothing has sounded for a while, and miss nothing of the next word', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const devices = memoryDevices()
  const [ada, bert] = [await join(devices, 1), await join(devices, 2)]
  connect(devices, ada, bert)
  ada.mouth.sound = tone(440)
  bert.loop.register_client(ada.id, { volume: 1, latencyMs: 120 }, 0)
  async function live(ms: number) {
    bert.heard.silentBlocks = bert.heard.blocks = 0
    for (let passed = 0; passed < ms; passed += 10) {
      devices.clock.run(10)
      await vi.advanceTimersByTimeAsync(10)
    }
    return bert.heard
  }

  expect((await live(12_000)).blocks).toBeGreaterThan(900)
  expect((await live(1000)).blocks).toBe(0)
  await ada.loop.open_gate({ audience: 'channel', decision: 1 }, 0)
  await live(300)
  const { blocks, silentBlocks } = bert.heard
  ada.loop.close_gate(2)
  await live(1000)
  const wordBlocks = blocks - silentBlocks + bert.heard.blocks - bert.heard.silentBlocks
  expect(wordBlocks).toBeGreaterThan(26)
})
