import { DEFAULT_VOICE_OPTIONS } from '@brondal/shared/audio/voice-options.ts'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { openEvening } from './server/testing.ts'
import { setPttHeld } from './talk-mode.ts'
import { setOptions } from './volumes.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))
beforeEach(() => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  for (const method of ['info', 'warn', 'debug'] as const) vi.spyOn(console, method).mockReturnValue()
})

/** What Ada reads as her devices, named for short by their letters, come and go: "HB" speaks into H and listens to B. */
async function openWhereabouts(devices: string) {
  const { voice, pulse, run, log } = await openEvening()
  let plugged = [pulse.mouth, pulse.ears]
  function plug([input = '-', output = '-']: string) {
    for (const device of plugged) pulse.unplug(device)
    plugged = []
    if (input !== '-') plugged.push(pulse.plugInput(input))
    if (output !== '-') plugged.push(pulse.plugOutput(output))
    return plugged
  }
  let read = 0
  return {
    plug,
    microphone: plug(devices)[0]!,
    async run(seconds: number): Promise<string[]> {
      await run(1000 * seconds)
      const lines = log().slice(read)
      read += lines.length
      return lines
    },
    /** Others are to hear Ada from now on. */
    speak() {
      setOptions(voice, { ...DEFAULT_VOICE_OPTIONS, pttDelay: false })
      for (const isHeld of [false, true]) setPttHeld(voice, isHeld)
    },
  }
}

const NOBODY_HEARS = 'Niemand hört dich: Es ist kein Mikrofon da'
const HEARS_NOBODY = 'Du hörst niemanden: Es sind weder'
const NOTHING_LEFT = 'Du hörst niemanden, und niemand hört dich'

test.each<{ when: string; from: string; to: string; reads: string[] }>([
  { when: 'nothing changes', from: 'HH', to: 'HH', reads: [] },
  {
    when: 'another headset takes over',
    from: 'HH',
    to: 'BB',
    reads: ['Mikrofon ist jetzt „B“. Du hörst jetzt über „B“.'],
  },
  { when: 'only the speakers change', from: 'HH', to: 'HB', reads: ['Du hörst jetzt über „B“.'] },
  {
    when: 'the only microphone goes',
    from: 'HH',
    to: '-B',
    reads: [NOBODY_HEARS, 'Du hörst jetzt über „B“.'],
  },
  { when: 'the speakers go', from: 'HH', to: 'H-', reads: [HEARS_NOBODY] },
  { when: 'nothing is left', from: 'HH', to: '--', reads: [NOTHING_LEFT] },
  {
    when: 'a headset is plugged in',
    from: '--',
    to: 'HH',
    reads: ['Mikrofon ist jetzt „H“. Du hörst jetzt über „H“.'],
  },
])('when $when, one line tells of it', async ({ from, to, reads }) => {
  const { plug, run } = await openWhereabouts(from)
  await run(10)
  // A sound server starts anew.
  plug('--')
  expect(await run(2)).toEqual([])
  plug(to)
  const lines = await run(10)
  expect(lines).toHaveLength(Math.min(1, reads.length))
  for (const part of reads) expect(lines[0]).toContain(part)
})

test('without any device people read one line, and once more when they try again later', async () => {
  const { run, speak } = await openWhereabouts('--')
  speak()
  expect(await run(30)).toEqual([expect.stringContaining(NOTHING_LEFT)])
  speak()
  expect(await run(40)).toEqual([])
  speak()
  expect(await run(40)).toEqual([expect.stringContaining(NOTHING_LEFT)])
})

test('whoever only listens misses no microphone', async () => {
  const { run } = await openWhereabouts('-H')
  expect(await run(10)).toEqual([])
})

test('a slow microphone is no failure', async () => {
  const { microphone, run, speak } = await openWhereabouts('HH')
  await run(1)
  const { promise, resolve } = Promise.withResolvers<void>()
  microphone.ready = promise
  speak()
  await run(1)
  resolve()
  expect(await run(9)).toEqual([])
})
