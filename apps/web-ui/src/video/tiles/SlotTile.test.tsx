// @vitest-environment jsdom
import type { VideoBroadcastEntry } from '@brondal/shared/video/records.ts'
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { connectBridge } from '../../testing/bridge.ts'
import { draw, fire } from '../../testing/draw.tsx'
import { resetStore } from '../../testing/store.ts'
import { client } from '../../testing/two-servers.ts'
import { rtcSession } from '../rtc/rtc-session.ts'
import { connectFakePeers, FakeTrack } from '../rtc/testing.ts'
import { broadcastKey, groupBroadcasts, isScreen } from '../watching/broadcasts.ts'
import { createTile, useWatching } from '../watching/state.ts'
import { SlotTile } from './SlotTile.tsx'

const screen = { clientId: 5, broadcastId: 2, type: 1, nickname: 'Ada' } as const
const camera = { clientId: 5, broadcastId: 1, type: 0 } as const
const [ada] = groupBroadcasts([screen, camera])

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  connectBridge()
  resetStore({})
  connectFakePeers()
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue()
  useWatching.setState(useWatching.getInitialState(), true)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

function watch(...broadcasts: VideoBroadcastEntry[]) {
  const watched = broadcasts.map((broadcast) => {
    const tracks = [new FakeTrack('video'), ...(isScreen(broadcast) ? [new FakeTrack('audio')] : [])]
    const tile = createTile({
      key: broadcastKey(broadcast),
      broadcast,
      tab: { ask: async () => {} } as never,
    })
    return { ...tile, stream: new MediaStream(tracks as never) }
  })
  useWatching.setState({ watched })
}

const buttons = (page: HTMLElement) =>
  [...page.querySelectorAll('button')].map((b) => b.title || b.textContent)

test('a tile offers what can be done with what is watched of somebody', async () => {
  const page = await draw(<SlotTile slot={ada!} />)
  expect([page.textContent, buttons(page)]).toEqual(['ADAdaBildschirm + KameraAnsehen', ['Ansehen']])

  await act(async () => watch(camera))
  expect(buttons(page)).toEqual([expect.stringContaining('Vollbild'), 'Stop', 'Bildschirm ansehen'])

  await act(async () => watch(camera, screen))
  expect(buttons(page)).toEqual([expect.stringContaining('Vollbild'), 'Bildschirm-Ton stummschalten', 'Stop'])
  expect([...page.querySelectorAll('video')].map(({ className }) => className)).toEqual(['', 'inset'])
})

test('a picture that stays because nothing comes any more says so, and one that does not change is left alone', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'performance'] })
  let isReached = true
  let reportsSent = 0
  const getStats = async () => [
    { type: 'transport', packetsReceived: performance.now() },
    { type: 'inbound-rtp', packetsReceived: 9 },
    { type: 'remote-outbound-rtp', reportsSent: isReached ? ++reportsSent : reportsSent },
  ]
  watch(screen)
  const [track] = useWatching.getState().watched[0]!.stream!.getVideoTracks()
  vi.spyOn(rtcSession, 'getPeer').mockReturnValue({ getReceivers: () => [{ track, getStats }] } as never)
  const page = await draw(<SlotTile slot={ada!} />)
  for (isReached of [true, false, true]) {
    await act(() => vi.advanceTimersByTimeAsync(5000))
    expect(page.textContent.includes('Verbinde…')).toBe(!isReached)
  }
})

test('one click makes a picture the large one, two fill the screen with it, and buttons do neither', async () => {
  const requestFullscreen = vi.fn().mockResolvedValue(undefined)
  Object.assign(HTMLElement.prototype, { requestFullscreen })
  watch(screen)
  const page = await draw(<SlotTile slot={ada!} isOnStage />)
  const spotlight = () => useWatching.getState().spotlightClientId
  const click = (detail: number) => new MouseEvent('click', { bubbles: true, detail })
  const picture = page.querySelector('video')!

  await fire(picture, click(1))
  await act(async () => vi.advanceTimersByTime(300))
  expect(spotlight()).toBe(5)

  await fire(picture, click(1), click(2), new MouseEvent('dblclick', { bubbles: true }))
  await act(async () => vi.advanceTimersByTime(300))
  expect([spotlight(), requestFullscreen.mock.calls.length]).toEqual([5, 1])

  const mute = page.querySelector('[title^="Bildschirm-Ton"]')!
  await fire(mute, click(1), click(2), new MouseEvent('dblclick', { bubbles: true }))
  await act(async () => vi.advanceTimersByTime(300))
  expect([spotlight(), requestFullscreen.mock.calls.length]).toEqual([5, 1])

  const tile = page.querySelector('figure')!
  await fire(tile, new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  expect(spotlight()).toBeNull()
})

test('a screen that people have silenced is silent when it is shared anew, but that of the next person is not', async () => {
  const click = new MouseEvent('click', { bubbles: true })
  const [mute, unmute] = ['Bildschirm-Ton stummschalten', 'Bildschirm-Ton einschalten']
  resetStore({ tree: [client(5, 'Ada')] })
  watch(screen)
  const page = await draw(<SlotTile slot={ada!} />)
  await fire(page.querySelector(`[title="${mute}"]`)!, click)

  const again = { ...screen, broadcastId: 3 }
  await act(async () => watch(again))
  const [slot] = groupBroadcasts([again])
  expect(buttons(await draw(<SlotTile slot={slot!} />))).toContain(unmute)

  resetStore({ tree: [client(5, 'Eve')] })
  await act(async () => watch(again))
  expect(buttons(await draw(<SlotTile slot={slot!} />))).toContain(mute)
})

test('a picture that would take all memory is closed, and no screen that people have', async () => {
  watch(camera, screen)
  const page = await draw(<SlotTile slot={ada!} />)
  const show = async (videoWidth: number, videoHeight: number) => {
    const picture = page.querySelector('.inset')!
    for (const [side, value] of Object.entries({ videoWidth, videoHeight }))
      Object.defineProperty(picture, side, { value, configurable: true })
    await fire(picture, new Event('resize'))
    return useWatching.getState().watched.length
  }
  expect(await show(3840, 2160)).toBe(2)
  expect(await show(16_383, 12_000)).toBe(0)
})
