/*
 * Tries the capture of windows and screens from end to end, with a real X server, Chromium and one
 * page that stays open throughout. The tests make windows and monitors over their own X
 * connection, have the page capture one of them, and compare the label of its track and the names
 * that are left on the X server. What one test opens is still there for the next. Where Xvfb is
 * missing, the setup does nothing and the tests are skipped.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { endChromium } from '../chromium/running.ts'
import { app, BrowserWindow, desktopCapturer, protocol } from '../index.ts'
import type { XWindow } from '../system/x-server.ts'
import { hasXvfb, startXServer } from '../testing/x-display.ts'
import { pngToRgba } from '../tray/png.ts'
import { openDesktop, type XDesktop } from './x-desktop.ts'
import { openMonitors } from './x-monitors.ts'

const folder = mkdtempSync(path.join(tmpdir(), 'screen-capture-'))
const SIZE = { width: 300, height: 200 }
const RED = 0xff0000
let server: { close(): void }
let desktop: XDesktop
let page: BrowserWindow

beforeAll(async () => {
  if (!hasXvfb) return
  const started = await startXServer()
  server = started
  vi.stubEnv('DISPLAY', started.display)
  vi.stubEnv('WAYLAND_DISPLAY', '')
  desktop = await openDesktop()
  app.setPath('userData', folder)
  app.on('window-all-closed', () => {})
  protocol.handle('test-app', () => new Response('', { headers: { 'content-type': 'text/html' } }))
  await app.whenReady()
  page = new BrowserWindow()
  await page.loadURL('test-app://page/')
})
afterAll(async () => {
  if (!hasXvfb) return
  // Chromium goes first, because it uses both the X server and the folder.
  await endChromium()
  server.close()
  rmSync(folder, { recursive: true, force: true, maxRetries: 10 })
})

/** A window of another program, as a window manager shows it. */
async function openWindow(name: string): Promise<XWindow> {
  const { client, root, atomOf } = desktop
  // The numbers come in the order of the names below, so both lists have to change together.
  const [title, text, state, list, kind] = (await Promise.all(
    ['WM_NAME', 'STRING', 'WM_STATE', '_NET_CLIENT_LIST_STACKING', 'WINDOW'].map(atomOf),
  )) as [number, number, number, number, number]
  const window = client.AllocID()
  client.CreateWindow(window, root, 0, 0, SIZE.width, SIZE.height, 0, 0, 0, 0, { backgroundPixel: RED })
  client.ChangeProperty(0, window, title, text, 8, Buffer.from(name))
  // The first number, 1, is the state that x-sources.ts takes as shown. Without it, the window
  // would be left out of the sources.
  client.ChangeProperty(0, window, state, state, 32, [1, 0])
  client.MapWindow(window)
  // The property has the uppermost window last, while listWindows answers with the uppermost
  // first. With [a, b] stored, it gives [b, a], which is turned round again, and the new window
  // lands on top: [a, b, window].
  client.ChangeProperty(0, root, list, kind, 32, [...(await desktop.listWindows()).reverse(), window])
  return window
}

const nameOf = async (window: XWindow) => String((await desktop.read(window, 'WM_NAME')).data)

const list = (thumbnailSize = { width: 0, height: 0 }) =>
  desktopCapturer.getSources({ thumbnailSize, fetchWindowIcons: false })

/** What the page gets, by the name of its track. */
async function capture(id: string, meanwhile = () => {}): Promise<string> {
  // The choice has to come before the page asks. What happens in between, such as a window that
  // closes, is up to the test.
  await desktopCapturer.setNextSource(page, id)
  meanwhile()
  const monitorTypeSurfaces = id.startsWith('window:') ? 'exclude' : 'include'
  // The track is kept on globalThis, so that a later script can stop it.
  const label = await page.webContents.evaluate<string>(`(async () => {
    const stream = await navigator.mediaDevices.getDisplayMedia({ monitorTypeSurfaces: '${monitorTypeSurfaces}' })
    globalThis.track = stream.getVideoTracks()[0]
    return track.label
  })()`)
  await desktopCapturer.setNextSource(page, '')
  return label
}

test.runIf(hasXvfb)('a page gets the window that was chosen, and nobody is asked', async () => {
  const window = await openWindow('Game')
  // Screens come before windows in the list, so the first source is skipped.
  const [, game] = await list({ width: 30, height: 30 })
  expect(game).toMatchObject({ id: `window:${window}:0`, name: 'Game' })
  // 300 x 200 has to fit into 30 x 30: the smaller factor, 0.1, gives 30 x 20. The first pixel is
  // the red background, opaque.
  const { width, height, rgba } = pngToRgba(Buffer.from(game!.thumbnail!.split(',')[1]!, 'base64'))
  expect([width, height, ...rgba.subarray(0, 4)]).toEqual([30, 20, 255, 0, 0, 255])

  expect(await capture(game!.id)).toBe(game!.id)
  await soon(async () => expect(await nameOf(window)).toBe('Game'))

  // First the window goes after it was chosen, then it is gone before it is chosen. Both times the
  // page must get an answer, but under another id.
  const close = () => void desktop.client.DestroyWindow(window)
  expect(await capture(game!.id, close)).not.toBe(game!.id)
  expect(await capture(game!.id)).not.toBe(game!.id)
})

test.runIf(hasXvfb)('people may look at the list for long', async () => {
  const warnings: Error[] = []
  const note = (warning: Error) => void warnings.push(warning)
  process.on('warning', note)
  // By default, Node warns when one event of an emitter has more than 10 listeners. Twelve calls
  // are enough to show one that each leaves behind.
  for (let count = 0; count < 12; count++) await list()
  process.off('warning', note)
  expect(warnings.filter(({ name }) => name === 'MaxListenersExceededWarning')).toEqual([])
})

test.runIf(hasXvfb)('a screen that is not the first has another name only while it is captured', async () => {
  const monitors = await openMonitors(desktop)
  // Asks the X server itself, since the list of sources takes the mark off and would hide the
  // change.
  const names = async () => {
    const all = await monitors.list()
    return (await Promise.all(all.map(({ name }) => desktop.nameOf(name)))).sort()
  }
  // Two of them side by side, as people divide a wide one.
  const [whole] = await monitors.list()
  // The first 24 bytes describe the monitor, and its outputs follow. Their count is at byte 6 and
  // has to be 0 once they are cut off.
  const withoutCable = Buffer.from(whole!.description.subarray(0, 24))
  withoutCable.writeUInt16LE(0, 6)
  const side = { ...whole!, description: withoutCable }
  // Renaming deletes the old name first. With 0 in its place, the existing screen stays, and the
  // new one is added next to it.
  monitors.rename({ ...side, name: 0 }, (await desktop.atomOf('Side'))!, false)
  const before = await names()
  expect(before).toEqual(['Side', 'screen'])

  const sources = await list()
  const second = sources.find(({ name }) => name === 'Side')!
  expect(await capture(second.id)).toBe(second.id)
  // The attempt is over by now, but the name has to stay as long as the track runs.
  expect(await names()).not.toEqual(before)
  await page.webContents.evaluate('track.stop()')
  await soon(async () => expect(await names()).toEqual(before))
})

test.runIf(hasXvfb)('a crash leaves no name changed for longer than until the next start', async () => {
  // Linux gives no process a number above 2 ** 22, so this one cannot be running.
  const noProcess = 2 ** 30
  const marked = (processId: number) => `capture-${processId}-${'0'.repeat(24)}:Game`
  // The parent of this process is alive, so its mark must be left alone.
  const windows = [await openWindow(marked(noProcess)), await openWindow(marked(process.ppid))]
  await desktopCapturer.putNamesBack()
  await soon(async () => expect(await nameOf(windows[0]!)).toBe('Game'))
  expect(await nameOf(windows[1]!)).toBe(marked(process.ppid))
})
