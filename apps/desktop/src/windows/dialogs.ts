import { once } from 'node:events'
import { withoutDirections } from '@brondal/shared/i18n/directions.ts'
import type { BrowserWindow, BrowserWindowOptions } from '@brondal/shell/index.ts'
import { subscribeAppLocale } from '../i18n/app-locale.ts'
import { windowBackground } from './color-scheme.ts'
import type { Dialog } from './dialog.ts'
import { openPageWindow, pageAddress } from './page-window.ts'
import { askBeforeClose, mayLoseUnsaved } from './unsaved.ts'

/** What a window of some kind shows. */
type Content = { request: unknown; route: string; title: () => string; serverId?: string }
type OpenDialog = Content & { window: BrowserWindow }

const openDialogs = new Map<Dialog<never>, OpenDialog>()

export const openWindowOf = (dialog: Dialog<never>) => openDialogs.get(dialog)?.window

/** What the window of this kind was opened for. */
export const requestShownBy = <Request>(dialog: Dialog<Request>) =>
  openDialogs.get(dialog)?.request as Request | undefined

/** The server that a window was opened for. Its tab may be on another one by now. */
export const serverOfWindow = (window: BrowserWindow | null): string | undefined =>
  openDialogs.values().find((open) => open.window === window)?.serverId

/** Opens the window of this kind. One that is open already comes forward and shows what is asked for now. */
export async function openDialog<Request>(
  dialog: Dialog<Request>,
  request: Request,
  windows: { main(): BrowserWindow | null },
  /** The server tab that the asking page shows, and the server there. */
  { connectionId, serverId }: { connectionId?: string; serverId?: string } = {},
  asker: BrowserWindow | null = null,
): Promise<BrowserWindow> {
  const { isBoundToTab } = dialog
  const isBound = typeof isBoundToTab === 'function' ? isBoundToTab(request) : isBoundToTab
  const tab = isBound ? { connectionId } : undefined
  const content: Content = {
    request,
    route: dialog.view + buildQuery({ ...dialog.parameters?.(request), ...tab }),
    title: () => withoutDirections(dialog.title(request)),
    serverId: isBound ? serverId : undefined,
  }

  const open = openDialogs.get(dialog)
  if (open && !(dialog.closesWithAsker && isOfAnother(open.window, asker))) {
    await changeContent(open, content, asker, dialog.alwaysReloads)
    open.window.show()
    return open.window
  }
  if (open && !(await end(open.window))) return open.window

  const main = windows.main()
  const leavesKeyboard = dialog.leavesKeyboard?.(request)
  // Without the keyboard, it would open behind the main window.
  const isAboveMain = dialog.closesWithMainWindow || (leavesKeyboard && !main?.isMinimized())
  const parent = isAboveMain ? main : dialog.closesWithAsker && asker
  const neighbour = dialog.opensBeside?.(request) && main
  return openWindow(dialog, content, {
    parent: parent || undefined,
    x: neighbour ? Math.max(0, neighbour.getBounds().x - dialog.size[0]) : undefined,
    comesUnasked: dialog.comesUnasked || leavesKeyboard,
  })
}

/** A window stands above the first that has asked for it. For another one it has to open anew. */
const isOfAnother = (window: BrowserWindow, asker: BrowserWindow | null): boolean =>
  asker !== null && asker !== window && asker !== window.getParentWindow()

/** Answers false if people keep what they have begun in it. */
async function end(window: BrowserWindow): Promise<boolean> {
  if (!(await mayLoseUnsaved(window))) return false
  const closed = once(window, 'closed')
  window.destroy()
  await closed
  return true
}

async function changeContent(
  open: OpenDialog,
  content: Content,
  asker: BrowserWindow | null,
  alwaysReloads = false,
) {
  const { window, route, serverId } = open
  const isElsewhere = content.route !== route
  const beginsAnew = isElsewhere || alwaysReloads || content.serverId !== serverId
  // What its own page asks for goes on with what is there.
  if (beginsAnew && window !== asker && !(await mayLoseUnsaved(window))) return
  Object.assign(open, content)
  window.setTitle(content.title())
  if (isElsewhere) await window.loadURL(pageAddress(content.route))
  // The same address leads a page nowhere.
  else if (beginsAnew) window.webContents.reload()
}

function openWindow(dialog: Dialog<never>, content: Content, chosen: BrowserWindowOptions): BrowserWindow {
  const [width, height] = dialog.size
  const [minWidth, minHeight] = dialog.minimum
  const options = {
    width,
    height,
    minWidth,
    minHeight,
    useContentSize: true,
    title: content.title(),
    backgroundColor: windowBackground(dialog.background),
    alwaysOnTop: dialog.comesUnasked,
    beginsWithField: dialog.beginsWithField,
    ...chosen,
  }
  const window = openPageWindow(content.route, options)
  askBeforeClose(window)
  const open = { window, ...content }
  openDialogs.set(dialog, open)
  const stopTranslating = subscribeAppLocale(() => window.setTitle(open.title()))
  window.once('closed', () => {
    openDialogs.delete(dialog)
    stopTranslating()
  })
  return window
}

/** Without the parameters that are empty, and safe for whatever the others hold. */
function buildQuery(parameters: Record<string, string | number | undefined>): string {
  const query = new URLSearchParams()
  for (const [name, value = ''] of Object.entries(parameters))
    if (value !== '') query.set(name, String(value))
  return query.size > 0 ? `?${query}` : ''
}
