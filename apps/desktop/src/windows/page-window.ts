import { fileURLToPath } from 'node:url'
import { latinKey } from '@brondal/shared/hotkeys/latin-key.ts'
import { BrowserWindow, type BrowserWindowOptions, type WebContents } from '@brondal/shell/index.ts'
import { getAppLocale } from '../i18n/app-locale.ts'
import { CRASHED_PAGE } from './crashed-page.ts'
import { attachLinkRules, type ChildWindowOptions } from './link-rules.ts'
import { PAGES_ORIGIN } from './page-files.ts'
import { PICTURE_KEY } from './picture-key.ts'

const BRIDGE_SCRIPT = fileURLToPath(import.meta.resolve('../bridge/page-bridge.ts'))
const RELOADS_AGAIN_AFTER_MS = 10_000

let forBridges: string[] = []

/** For the bridge of every window that opens from now on: what Chromium has lost, and the requests that have a handler. */
export function preparePages(unsavedStorage: string, served: string[]): void {
  forBridges = [unsavedStorage, ...served]
}

/**
 * Opens a window on the application's pages, which shows itself once it is drawn. `route` is what its address
 * fragment holds; without one, it is the main view.
 */
export function openPageWindow(
  route: string,
  options: BrowserWindowOptions,
  childOptions?: ChildWindowOptions,
): BrowserWindow {
  const window = new BrowserWindow({
    show: false,
    ...options,
    webPreferences: {
      preload: BRIDGE_SCRIPT,
      additionalArguments: [getAppLocale(), PICTURE_KEY, ...forBridges],
      ...options.webPreferences,
    },
  })
  const show = () => window.show()
  window.once('ready-to-show', show)
  // People or a start at log-in may want it hidden before it is drawn.
  window.once('hide', () => window.off('ready-to-show', show))
  attachLinkRules(window.webContents, childOptions)
  attachInspector(window.webContents)
  reloadAfterCrash(window)
  window.loadURL(pageAddress(route))
  return window
}

/** For a window that is used again, too: it gets a new fragment and keeps its page. */
export function pageAddress(route: string): string {
  return `${PAGES_ORIGIN}/index.html${route && `#${route}`}`
}

function attachInspector(page: WebContents): void {
  page.on('before-input-event', ({ type, key, code, control, shift }) => {
    const isMeant = key === 'F12' || (control && shift && latinKey({ key, code }) === 'i')
    if (type === 'keyDown' && isMeant) page.toggleDevTools()
  })
}

/** The servers stay connected meanwhile. A page that crashes again at once waits until people want it back. */
function reloadAfterCrash(window: BrowserWindow): void {
  const page = window.webContents
  let crashedAt = Number.NEGATIVE_INFINITY
  page.on('render-process-gone', () => {
    // Nothing was there yet, and the window closes.
    if (!page.getURL()) return
    const sinceLastMs = performance.now() - crashedAt
    crashedAt = performance.now()
    console.error('[main] a page has crashed')
    // Else the next page hears of no key until people click into it.
    if (window.isFocused()) page.once('dom-ready', () => window.focus())
    const { pathname, hash } = new URL(page.getURL())
    if (sinceLastMs > RELOADS_AGAIN_AFTER_MS) page.reload()
    else if (pathname !== CRASHED_PAGE) page.loadURL(PAGES_ORIGIN + CRASHED_PAGE + hash)
  })
}
