import { setTimeout as delay } from 'node:timers/promises'
import type { OwnWindow } from './own-window.ts'
import type { XServer } from './x-server.ts'

const PAGE_COMES_WITHIN_MS = 3000
const KEYBOARD_FOLLOWS_WITHIN_MS = 1000
const LOOKS_EVERY_MS = 10

/**
 * People type on as soon as they have asked for a window. Chromium loses what comes before the page is drawn, and accents
 * until a field has the keyboard. The window before gets what comes before the window manager has turned to the new one.
 * So the X server keeps it until then.
 */
export async function typeAhead(window: OwnWindow, isReady: Promise<void>, server: XServer): Promise<void> {
  const release = server.holdKeyboard()
  const wait = (ms: number) => delay(ms, undefined, { ref: false })
  const gone = new Promise<void>((resolve) => window.once('closed', resolve))
  const before = await server.findKeyboard()
  await Promise.race([isReady, gone, wait(PAGE_COMES_WITHIN_MS)])
  const deadline = performance.now() + KEYBOARD_FOLLOWS_WITHIN_MS
  const isAwaited = () => !window.isDestroyed() && performance.now() < deadline
  while (isAwaited() && (await server.findKeyboard()) === before) await wait(LOOKS_EVERY_MS)
  release()
}
