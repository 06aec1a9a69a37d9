import x11 from 'x11'
import type { XWindow } from '../system/x-server.ts'
import type { XDesktop } from './x-desktop.ts'

const OUT_OF_VIEW = -10_000

/**
 * As long as a page captures something, Chromium says so in a small window above all others. Nobody sees it: the
 * application tells people in its own way. What this answers has to be called before Chromium ends: there are window
 * managers that fail when it ends with a notice in the drawer.
 */
export async function hideNotices(
  desktop: XDesktop,
  processId: () => number | undefined,
  heard: { begun(notice: XWindow): void; ended(notice: XWindow): void },
): Promise<() => void> {
  const { client, root } = desktop
  const { PropertyChange, SubstructureNotify } = x11.eventMask
  const title = await desktop.atomOf('_NET_WM_NAME')

  // What is in a window that nobody sees is not seen either.
  const drawer = client.AllocID()
  client.CreateWindow(drawer, root, 0, 0, 1, 1, 0, 0, 0, 0, { overrideRedirect: true })
  client.ChangeWindowAttributes(drawer, { eventMask: SubstructureNotify })
  const hidden = new Set<XWindow>()
  let isEmptied = false

  client.on('event', (event) => {
    if (event.name === 'CreateNotify' && event.parent === root && !event.overrideRedirect) {
      client.ChangeWindowAttributes(event.wid, { eventMask: PropertyChange })
      void look(event.wid)
    } else if (event.name === 'PropertyNotify' && event.atom === title) void look(event.wid)
    // The window manager may have been about to put a frame around it.
    else if (
      event.name === 'ReparentNotify' &&
      event.parent !== drawer &&
      !isEmptied &&
      hidden.has(event.wid)
    )
      client.ReparentWindow(event.wid, drawer, 0, 0)
    else if (event.name === 'DestroyNotify' && hidden.delete(event.wid)) heard.ended(event.wid)
  })
  client.ChangeWindowAttributes(root, { eventMask: SubstructureNotify })

  return () => {
    isEmptied = true
    for (const notice of hidden) {
      client.ChangeWindowAttributes(notice, { overrideRedirect: true })
      client.ReparentWindow(notice, root, OUT_OF_VIEW, OUT_OF_VIEW)
    }
  }

  async function look(window: XWindow): Promise<void> {
    // The windows of pages have a class before they have a title.
    const { data: name } = await desktop.read(window, '_NET_WM_NAME')
    const { data: kind } = await desktop.read(window, 'WM_CLASS')
    const [owner] = await desktop.readNumbers(window, '_NET_WM_PID')
    const isNotice = name.length > 0 && kind.length === 0 && owner !== undefined && owner === processId()
    if (!isNotice || hidden.has(window)) return
    hidden.add(window)
    client.ReparentWindow(window, drawer, 0, 0)
    heard.begun(window)
  }
}
