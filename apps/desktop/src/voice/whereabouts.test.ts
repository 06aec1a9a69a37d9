import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createTestSession } from '../session/testing.ts'
import { createWhereabouts } from './whereabouts.ts'

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** What Ada reads as her devices, named for short by their letters, come and go: "HB" speaks into H and listens to B. */
function openWhereabouts() {
  const told: string[] = []
  const session = createTestSession([{ lineLogged: (_, { text }) => told.push(text) }])
  const state = { devices: 'HH', isHeard: true }
  const deviceOf = (id = '-') => (id === '-' ? undefined : { id, name: id })
  const { checkWhereabouts, microphoneFailed } = createWhereabouts({
    service: { servedSession: () => session },
    controller: {
      devicesInUse: () => ({ input: deviceOf(state.devices[0]), output: deviceOf(state.devices[1]) }),
      isSendEnabled: () => true,
      isCaptureLive: () => state.isHeard,
    },
  } as unknown as Parameters<typeof createWhereabouts>[0])

  async function run(seconds: number): Promise<string[]> {
    for (let second = 0; second < seconds; second += 1) {
      checkWhereabouts(session)
      await vi.advanceTimersByTimeAsync(1000)
    }
    return told.splice(0)
  }
  return { state, run, microphoneFailed }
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
  const { state, run } = openWhereabouts()
  state.devices = from
  await run(10)
  // A sound server starts anew.
  state.devices = '--'
  expect(await run(2)).toEqual([])
  state.devices = to
  const lines = await run(10)
  expect(lines).toHaveLength(Math.min(1, reads.length))
  for (const part of reads) expect(lines[0]).toContain(part)
})

test('without any device people read one line, and once more when they try again later', async () => {
  const { state, run, microphoneFailed } = openWhereabouts()
  Object.assign(state, { devices: '--', isHeard: false })
  microphoneFailed('There is no recorder device.')
  expect(await run(30)).toEqual([expect.stringContaining(NOTHING_LEFT)])
  microphoneFailed('There is no recorder device.')
  expect(await run(40)).toEqual([])
  microphoneFailed('There is no recorder device.')
  expect(await run(40)).toEqual([expect.stringContaining(NOTHING_LEFT)])
})

test('whoever only listens misses no microphone, and a slow one is no failure', async () => {
  const { state, run, microphoneFailed } = openWhereabouts()
  state.devices = '-H'
  expect(await run(10)).toEqual([])
  state.isHeard = false
  microphoneFailed('timed out')
  await run(1)
  state.isHeard = true
  expect(await run(10)).toEqual([])
})
