import { pixel, type XWindow } from '../system/x-server.ts'
import type { XDesktop } from './x-desktop.ts'

/** Without a number, it is not there yet. */
export type CoveredWindow = { window?: XWindow; color: string }

const DRAWN_WITHIN_MS = 1000

/**
 * Chromium opens its chooser in the window, if only for a moment. Until the returned function is called, people see the
 * window as it is now.
 */
export async function drawCurtain(
  { client, measure }: XDesktop,
  { window, color }: CoveredWindow,
): Promise<() => void> {
  const size = window && (await measure(window))
  if (!size) return () => {}
  const { depth, width, height } = size
  const [picture, copying, curtain] = [client.AllocID(), client.AllocID(), client.AllocID()]
  const withInnerWindows = 1
  client.CreatePixmap(picture, window, depth, width, height)
  client.CreateGC(copying, window, { subwindowMode: withInnerWindows })
  client.CopyArea(window, picture, copying, 0, 0, 0, 0, width, height)
  client.CreateWindow(curtain, window, 0, 0, width, height, 0, 0, 0, 0, { backgroundPixmap: picture })
  client.MapWindow(curtain)
  client.FreeGC(copying)
  client.FreePixmap(picture)
  return () => {
    // Else its colour is seen until the page is drawn.
    const nothing = 0
    client.ChangeWindowAttributes(window, { backgroundPixmap: nothing })
    client.DestroyWindow(curtain)
    setTimeout(
      () => client.ChangeWindowAttributes(window, { backgroundPixel: pixel(color) }),
      DRAWN_WITHIN_MS,
    ).unref()
  }
}
