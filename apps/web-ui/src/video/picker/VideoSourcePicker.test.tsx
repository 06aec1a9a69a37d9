// @vitest-environment jsdom
import type { MediaSource, VideoBroadcastMode } from '@brondal/shared/video/records.ts'
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useClientStore } from '../../store/client-store.ts'
import { connectBridge } from '../../testing/bridge.ts'
import { drawDialogs } from '../../testing/dialogs.tsx'
import { resetStore } from '../../testing/store.ts'
import { type Broadcast, useOwnBroadcasts } from '../own/broadcasts.ts'

/**
 * `vi.mock` is moved above the imports, so the mock its factory uses has to be created by
 * `vi.hoisted` to exist by then.
 */
const share = vi.hoisted(() => vi.fn())
vi.mock('../own/share.ts', () => ({ share }))
const imageFileToStoredDataUrl = vi.hoisted(() => vi.fn())
vi.mock('../background/stored-image.ts', () => ({ imageFileToStoredDataUrl }))

/**
 * Within these tests this name hides the global `window`.
 */
const window = (id: number): MediaSource => ({ id: `window:${id}:0`, label: `Fenster ${id}`, kind: 'window' })
const screen: MediaSource = { id: 'screen:1:0', label: 'Monitor', kind: 'screen' }

const camera = (deviceId: string) => ({ kind: 'videoinput', deviceId, label: `Kamera ${deviceId}` })
const connectCameras = (...ids: string[]) =>
  vi.stubGlobal('navigator', {
    mediaDevices: {
      ...{ enumerateDevices: async () => ids.map(camera), addEventListener() {} },
      // The camera can be listed but not opened, so the camera dialog has to work without a
      // preview.
      getUserMedia: () => Promise.reject(new Error('Busy')),
    },
  })

beforeEach(() => {
  localStorage.clear()
  // The store lives as long as the module, so a broadcast set by one test would still be running
  // in the next.
  useOwnBroadcasts.setState({ running: [] })
  resetStore({ activeConnectionId: 'a', connectionState: 'connected' })
  // Only the timeouts are faked, which is what the refresh of the sources waits on. Tests move it
  // on by hand.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/**
 * Opens the real dialog through the store, with a bridge that answers for the main process.
 * `sources` is a function because it is called for each listing: a test that reassigns its list
 * changes what the next refresh finds.
 */
async function openPicker(
  sources: () => MediaSource[],
  maxKbps: number | null = null,
  mode: VideoBroadcastMode = 'screen',
) {
  connectBridge((name) =>
    name === 'media.listSources' ? sources() : { screen: true, camera: true, maxKbps },
  )
  const page = await drawDialogs()
  await act(async () => useClientStore.getState().openDialog('videoPicker', { mode }))
  // The text has to match in full. A name that is not on the page gives undefined, and the click
  // on it fails the test.
  const named = (text: string) =>
    [...page.querySelectorAll<HTMLElement>('label, button')].find(({ textContent }) => textContent === text)!
  return {
    page,
    press: (text: string) => act(async () => named(text).click()),
    // Undefined when no card is checked, which is how a test sees that the choice was dropped.
    chosen: () => page.querySelector('.source-card :checked')?.closest('label')?.textContent,
    confirm: page.querySelector<HTMLButtonElement>('button[type=submit]')!,
  }
}

test('people choose among what is there now, and nothing takes the place of what has gone', async () => {
  let sources = [screen, window(1), window(2)]
  const { page, press, chosen, confirm } = await openPicker(() => sources)
  expect(chosen()).toBe('Monitor')
  await press('Anwendungen')
  expect(chosen()).toBe('Fenster 1')
  await press('Fenster 2')

  // The one that was used last comes first.
  sources = [window(3), window(2), window(1), screen]
  // 2000 ms is the pause between two listings while nothing is being shared, so exactly one
  // refresh becomes due.
  await act(() => vi.advanceTimersByTimeAsync(2000))
  const shown = [...page.querySelectorAll('.source-card')].map(({ textContent }) => textContent)
  // The first listing gave Monitor place 0, Fenster 1 place 1 and Fenster 2 place 2. Fenster 3 is
  // new and goes to the end with place 3, though the system named it first. Monitor is missing
  // here because it belongs to the other tab.
  expect([shown, chosen()]).toEqual([['Fenster 1', 'Fenster 2', 'Fenster 3'], 'Fenster 2'])

  sources = [screen, window(1)]
  await act(() => vi.advanceTimersByTimeAsync(2000))
  // Fenster 2 was chosen and is gone. The choice becomes empty instead of moving to Fenster 1, and
  // an empty choice cannot be confirmed.
  expect([chosen(), confirm.disabled]).toEqual([undefined, true])
  await press('Fenster 1')
  await press('Übertragen')
  expect(share).toHaveBeenCalledWith('a', {
    ...{ mode: 'screen', sourceId: 'window:1:0', preset: 'standard', withSound: false },
  })
})

// Null falls back to 2500 and still offers three qualities, 2000 drops one, and 0 disables them
// while the details are still written out. With -1 there is no cap, so the preset shows its own
// 4000. `says` needs to be only a part of the text, which is why the first one may stop inside a
// bracket.
test.each([
  { maxKbps: null, allowed: 3, says: '1080p · 30 fps · bis 2500 kbit/s · Limit: 2500 kbit/s (vom Server' },
  { maxKbps: 2000, allowed: 2, says: '1080p · 30 fps · bis 2000 kbit/s · Limit: 2000 kbit/s' },
  { maxKbps: 0, allowed: 0, says: '1080p · 30 fps · bis 0 kbit/s · Limit: 0 kbit/s' },
  { maxKbps: -1, allowed: 3, says: '1080p · 30 fps · bis 4000 kbit/s · Limit: unbegrenzt' },
])('with a limit of $maxKbps kbit/s, $allowed qualities are offered', async ({ maxKbps, allowed, says }) => {
  const { page } = await openPicker(() => [screen], maxKbps)
  expect(page.querySelectorAll('.quality-choice input:enabled')).toHaveLength(allowed)
  expect(page.querySelector('.quality-choice')!.textContent).toContain(says)
})

test('whoever changes one thing about a broadcast keeps the others', async () => {
  connectCameras('a', 'b')
  // The setting says yes to sound while the running broadcast has none, so the test can tell which
  // of the two the dialog follows.
  localStorage.setItem('brondal.settings.screenShare.includeAudio', 'true')
  const running = [
    { mode: 'camera', connectionId: 'a', source: { deviceId: 'b' } },
    { mode: 'screen', connectionId: 'a', source: null, sound: null },
  ] as Broadcast[]
  useOwnBroadcasts.setState({ running })
  const { press } = await openPicker(() => [screen], null, 'camera')
  await press('Übertragen')
  // Camera 'a' is listed first; 'b' can only come from the running broadcast.
  expect(share).toHaveBeenLastCalledWith('a', expect.objectContaining({ deviceId: 'b' }))
  const { press: pressOther } = await openPicker(() => [screen])
  await pressOther('Wechseln')
  expect(share).toHaveBeenLastCalledWith('a', expect.objectContaining({ withSound: false }))
})

test('nobody sends the old background while a new one is made ready', async () => {
  connectCameras('c')
  const [OLD, NEW] = ['data:image/jpeg;base64,b2xk', 'data:image/jpeg;base64,bmV3']
  localStorage.setItem('brondal.settings.camera.backgroundMode', 'image')
  localStorage.setItem('brondal.settings.camera.backgroundImage', OLD)
  // The promise stays open until the test resolves it, which holds the dialog in the moment
  // between choosing a file and having the finished image.
  const { promise, resolve } = Promise.withResolvers<string>()
  imageFileToStoredDataUrl.mockReturnValue(promise)
  const { page, press, confirm } = await openPicker(() => [], null, 'camera')
  const chooser = page.querySelector<HTMLInputElement>('input[type=file]')!
  // Script cannot fill `files` of a file input with a plain array, so the property is defined over
  // it on this one element.
  Object.defineProperty(chooser, 'files', { value: [new File([], 'beach.jpg')] })
  await act(async () => chooser.dispatchEvent(new Event('change', { bubbles: true })))
  // OLD is still in the settings at this point, so confirming now would send it.
  expect(confirm.disabled).toBe(true)
  await act(async () => resolve(NEW))
  await press('Übertragen')
  expect(share).toHaveBeenLastCalledWith('a', {
    ...{ mode: 'camera', deviceId: 'c', background: { mode: 'image', image: NEW } },
  })
})
