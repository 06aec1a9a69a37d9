/*
 * Answers what pages ask about windows: the dialogs, the channel tree in a window of its own, the
 * main window, and the size of the window that asks. The dialogs' openers are spread in first, so
 * a handler written out here would win over an opener of the same name. Some requests concern the
 * asking window, which comes with the call and not with the payload.
 */
import type { AppServices } from '../services/app-services.ts'
import type { AppWindows } from '../windows/app-windows.ts'
import {
  closeChannelTreeWindow,
  isChannelTreePopoutOpen,
  openChannelTreeWindow,
} from '../windows/channel-tree-window.ts'
import { setColorScheme } from '../windows/color-scheme.ts'
import { DIALOGS, type Dialog } from '../windows/dialog-table.ts'
import { openDialog } from '../windows/dialogs.ts'
import type { RequestHandlers } from './register.ts'

/**
 * Holds even for a window whose own minimum is smaller.
 */
const SMALLEST_WINDOW = { width: 120, height: 100 }

export const windowHandlers = (services: AppServices, windows: AppWindows) =>
  ({
    ...dialogOpeners(services, windows),
    'app.openChannelTreeWindow': async () => {
      await openChannelTreeWindow(services, windows)
      return { ok: true }
    },
    'app.closeChannelTreeWindow': () => {
      closeChannelTreeWindow()
      return { ok: true }
    },
    'app.getChannelTreePopout': () => ({ open: isChannelTreePopoutOpen() }),

    'app.showMainWindow': () => windows.showMain(),
    'app.hideMainWindow': () => windows.hideMain(),
    'app.setMainWindowLayout': ({ mode }) => {
      windows.setMainLayout(mode)
      return { ok: true }
    },
    'app.quit': () => windows.quit(),
    'app.takePendingConnectUrl': (_, { window }) => windows.takePendingConnectUrl(window),
    'app.claimStartupConnect': (_, { window }) => windows.claimStartupConnect(window),

    'app.flashWindow': () => windows.main()?.flashFrame(true),
    'app.setColorScheme': ({ scheme }) => setColorScheme(scheme),
    'app.resizeWindow': (wanted, { window }) => {
      const [width, height] = window.getContentSize()
      const [minWidth, minHeight] = window.getMinimumSize()
      // A side that isn't named keeps its present size. Each is rounded, then raised to the larger
      // of the two minimums: in a window of 400 by 300 with a minimum of 200 by 100, asking for a
      // width of 150.4 gives 200 by 300.
      window.setContentSize(
        Math.max(Math.round(wanted.width ?? width), minWidth, SMALLEST_WINDOW.width),
        Math.max(Math.round(wanted.height ?? height), minHeight, SMALLEST_WINDOW.height),
      )
      return { ok: true }
    },
  }) satisfies RequestHandlers

/** Every window of the table opens by its request. */
function dialogOpeners(services: AppServices, windows: AppWindows): RequestHandlers {
  // Each dialog takes its own kind of request. With never they fit one loop, but the compiler no
  // longer checks that a request suits its dialog.
  const openers = Object.entries<Dialog<never>>(DIALOGS).map(([channel, dialog]) => [
    channel,
    async (request: never) => {
      await openDialog(dialog, request, services, windows)
      return { ok: true }
    },
  ])
  return Object.fromEntries(openers)
}
