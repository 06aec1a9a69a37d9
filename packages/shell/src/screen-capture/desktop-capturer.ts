import type { BrowserWindow } from '../browser-window.ts'
import { isOnlyWayland, isOnWayland, isOnX, seesDesktop } from '../system/display.ts'
import { turnTo } from '../system/window-tools.ts'
import { numberOnX11 } from '../system/x11-windows.ts'
import { type DesktopCapturerSource, listSources, type SourcesOptions } from './list-sources.ts'
import { kindsOfPortal, type SourceKind } from './portal.ts'
import type { XCapture } from './x-capture.ts'

let capture: Promise<XCapture> | undefined

/** The screens and windows that pages can capture. */
export const desktopCapturer = {
  /** Elsewhere, the system itself asks people what they want to show, and lists it for nobody else. */
  canChoose: seesDesktop,

  /** What people can choose there. Nothing, where a Wayland desktop lacks the service that asks them. */
  getKinds: async (): Promise<SourceKind[]> => (isOnWayland() ? kindsOfPortal() : ['screen', 'window']),

  /** Screens first, then the windows that are open, the uppermost first. */
  getSources: (options: SourcesOptions): Promise<DesktopCapturerSource[]> => listSources(options),

  /**
   * The next `getDisplayMedia` of this window's page gets this source, and people are not asked. With an empty id, it
   * is over: each capture ends with that, whether it has worked or not.
   */
  async setNextSource(window: BrowserWindow, sourceId: string): Promise<void> {
    if (isOnX()) {
      const x = await openOnce()
      const page = { window: numberOnX11(window), color: window.getBackgroundColor() }
      if (!seesDesktop()) await x.hideNotices()
      else if (sourceId) await x.begin(sourceId, page)
      else x.end()
    }
    // Chromium's bar that tells of the capture has taken the keyboard.
    if (isOnlyWayland() && !sourceId) turnTo(window)
    // A page may only ask right after a click, and that can have been a while ago.
    if (sourceId) await window.webContents.evaluate('0')
  },

  /** For a moment, other programs know screens and windows by another name. A crash leaves it so. */
  async putNamesBack(): Promise<void> {
    if (seesDesktop()) await (await openOnce()).putNamesBack()
  },
}

/** Before Chromium ends. Whatever happens here, the application goes on to end. */
export async function giveNoticesBack(): Promise<void> {
  await capture?.then((x) => x.giveNoticesBack()).catch(() => {})
}

/** When the application ends. */
export async function endCaptures(): Promise<void> {
  await (await capture)?.putNamesBack()
}

function openOnce(): Promise<XCapture> {
  capture ??= import('./x-capture.ts').then(({ openCapture }) => openCapture())
  return capture
}
