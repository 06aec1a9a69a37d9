// @vitest-environment jsdom
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { InfoPanel } from '../info-panel/InfoPanel.tsx'
import { optimisticBotInfo } from '../selection/placeholders.ts'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'

/**
 * Starts from the placeholder the app itself uses. The 90,000 ms of `maxIndex` are the 1:30 that
 * the last test reads.
 */
const jukebox = {
  ...optimisticBotInfo({ id: 'u-7', type: 'bot', name: 'Jukebox', parentId: 'ch-1' }),
  botDatabaseId: 70,
  playerState: 2,
  seekable: true,
  maxIndex: 90_000,
}

// Selects the bot and puts it in the store as already read, so `InfoPanel` draws the player at
// once.
beforeEach(() =>
  resetStore({
    activeConnectionId: 'home',
    connectionState: 'connected',
    selectedNodeId: 'u-7',
    botInfo: jukebox,
  }),
)

// One test fakes the clock; without this, a failure there would leave the following ones without
// real timers. `void` keeps the hook from returning a value.
afterEach(() => void vi.useRealTimers())

// Checks that steps made during a request are gathered into one more request, and that the slider
// keeps the choice until the last answer.
test('a volume that keys have chosen applies, and holds until the answer', async () => {
  const answers: ((bot: unknown) => void)[] = []
  // Each volume request stays open until the test takes its resolver from `answers`, in the order
  // of asking.
  const { invoke } = connectBridge((name) =>
    name === 'musicBots.setVolume' ? new Promise((resolve) => answers.push(resolve)) : undefined,
  )
  const page = await draw(<InfoPanel />)
  const slider = page.querySelector<HTMLInputElement>('[aria-label^="Remote"]')!
  /** As browsers tell of an arrow key. */
  async function step(volume: number) {
    // Both events are needed: the first moves the slider through React's `onChange`, the second is
    // the native `change` that applies the value.
    await type(slider, String(volume))
    await fire(slider, new Event('change', { bubbles: true }))
  }
  // 101 is sent at once; 102 and 103 arrive while it is open, and only the latest of them is still
  // wanted afterwards.
  for (const volume of [101, 102, 103]) await step(volume)
  // What is refreshed meanwhile may be older.
  await act(async () => useClientStore.setState({ botInfo: { ...jukebox, replayIndex: 5000 } }))
  expect(slider.value).toBe('103')
  // The first answer lets the loop go on and send 103, so the second resolver exists only after
  // this line.
  await act(async () => answers.shift()!({ ...jukebox, volume: 101 }))
  // An answer of 60, unlike the 103 asked for, shows that the slider ends on what the server says
  // and not on what was chosen.
  await act(async () => answers.shift()!({ ...jukebox, volume: 60 }))
  expect(slider.value).toBe('60')
  const chosen = invoke.mock.calls.filter(([name]) => name === 'musicBots.setVolume')
  expect(chosen.map(([, request]) => request)).toEqual([
    { botId: 'u-7', volume: 101 },
    { botId: 'u-7', volume: 103 },
  ])
})

// Goes place by place from 99 to 40, since neighbouring places can share one whole percent and a
// place worked out from that percent would jump back.
test('the local volume goes down a step with each key', async () => {
  connectBridge()
  const page = await draw(<InfoPanel />)
  const slider = page.querySelector<HTMLInputElement>('[aria-label="Lokale Lautstärke"]')!
  for (let step = 99; step >= 40; step--) {
    await type(slider, String(step))
    expect(slider.value).toBe(String(step))
  }
})

test('people are told why the player does nothing, and nothing changes', async () => {
  connectBridge((name) => {
    if (name === 'musicBots.control') throw new Error('Keine Rechte')
  })
  const page = await draw(<InfoPanel />)
  await fire(page.querySelector('[aria-label="Pause"]')!, new MouseEvent('click', { bubbles: true }))
  const { eventLog, botInfo } = useClientStore.getState()
  expect(eventLog.at(-1)).toMatchObject({ text: 'Keine Rechte', level: 'error' })
  // Compares identity: the failed request must not even have replaced the bot with an equal copy.
  expect(botInfo).toBe(jukebox)
})

// Fake timers come before drawing, so that the interval which the player starts is one of theirs.
test('a step forward begins where the song is by now', async () => {
  vi.useFakeTimers()
  const { invoke } = connectBridge(() => null)
  const page = await draw(<InfoPanel />)
  // Four ticks of a second each, and still short of the refresh after five. The step of 10 s then
  // starts from 4,000 ms and asks for 14,000.
  await act(async () => vi.advanceTimersByTime(4000))
  expect(page.querySelector('time')!.textContent).toBe('0:04 / 1:30')
  await fire(page.querySelector('[aria-label="Vorspulen"]')!, new MouseEvent('click', { bubbles: true }))
  expect(invoke).toHaveBeenCalledWith('musicBots.seek', { botId: 'u-7', position: 14_000 }, 'home')
})
