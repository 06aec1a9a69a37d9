import { setTimeout as delay } from 'node:timers/promises'
import type { BrowserWindow } from '../browser-window.ts'
import type { XServer } from './x-server.ts'

const PAGE_COMES_WITHIN_MS = 1500
const FOCUS_FOLLOWS_WITHIN_MS = 300

/**
 * People type on as soon as they have asked for a window. Chromium loses what comes before the page, so the X server
 * keeps it until then.
 */
export async function typeAhead(
  window: BrowserWindow,
  hasPage: Promise<void>,
  server: XServer,
): Promise<void> {
  const release = server.holdKeyboard()
  const wait = (ms: number) => delay(ms, undefined, { ref: false })
  const gone = new Promise<void>((resolve) => window.once('closed', resolve))
  const focused = new Promise<void>((resolve) => window.once('focus', resolve))
  await Promise.race([hasPage, gone, wait(PAGE_COMES_WITHIN_MS)])
  await Promise.race([focused, gone, wait(FOCUS_FOLLOWS_WITHIN_MS)])
  release()
}
