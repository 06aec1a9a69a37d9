import { openProfileCreateWindow } from '../identity/profile-create-window.ts'
import type { Call, RequestHandlers, Subject } from '../requests/subject.ts'
import {
  closeChannelTreeWindow,
  isChannelTreePopoutOpen,
  openChannelTreeWindow,
} from './channel-tree-window.ts'
import { setColorScheme } from './color-scheme.ts'
import { DIALOGS, type Dialog } from './dialog-table.ts'
import { openDialog } from './dialogs.ts'

const SMALLEST_WINDOW = { width: 120, height: 100 }

export const windows = {
  requests: {
    ...dialogOpeners(),
    'app.openProfileCreateWindow': async (_, { windows, window }) => {
      await openProfileCreateWindow(windows, window)
      return { ok: true }
    },
    'app.openChannelTreeWindow': async (_, { services, windows }) => {
      await openChannelTreeWindow(services, windows)
      return { ok: true }
    },
    'app.closeChannelTreeWindow': () => {
      closeChannelTreeWindow()
      return { ok: true }
    },
    'app.getChannelTreePopout': () => ({ open: isChannelTreePopoutOpen() }),

    'app.showMainWindow': (_, { windows }) => windows.showMain(),
    'app.hideMainWindow': (_, { windows }) => windows.hideMain(),
    'app.setMainWindowLayout': ({ mode }, { windows }) => {
      windows.setMainLayout(mode)
      return { ok: true }
    },
    'app.quit': (_, { windows }) => windows.quit(),
    'app.takePendingConnectUrl': (_, { window, windows }) => windows.takePendingConnectUrl(window),
    'app.claimStartupConnect': (_, { window, windows }) => windows.claimStartupConnect(window),

    'app.flashWindow': (_, { windows }) => windows.main()?.flashFrame(true),
    'app.setColorScheme': ({ scheme }) => setColorScheme(scheme),
    'app.resizeWindow': (wanted, { window }) => {
      const [width, height] = window.getContentSize()
      const [minWidth, minHeight] = window.getMinimumSize()
      window.setContentSize(
        Math.max(Math.round(wanted.width ?? width), minWidth, SMALLEST_WINDOW.width),
        Math.max(Math.round(wanted.height ?? height), minHeight, SMALLEST_WINDOW.height),
      )
      return { ok: true }
    },
  },
} satisfies Subject

/** Every window of the table opens by its request. */
function dialogOpeners(): Pick<RequestHandlers, keyof typeof DIALOGS> {
  const openers = Object.entries<Dialog<never>>(DIALOGS).map(([channel, dialog]) => [
    channel,
    async (request: never, { session, windows, window }: Call) => {
      await openDialog(dialog, request, windows, session?.connectionId, window)
      return { ok: true }
    },
  ])
  return Object.fromEntries(openers)
}
