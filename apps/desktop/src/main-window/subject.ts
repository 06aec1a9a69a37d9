import type { Subject } from '../application/subject.ts'
import { inWindow } from '../windows/asker.ts'
import { broadcast } from '../windows/broadcast.ts'
import { setColorScheme } from '../windows/color-scheme.ts'
import { noteUnsaved } from '../windows/unsaved.ts'
import {
  closeChannelTreeWindow,
  isChannelTreePopoutOpen,
  openChannelTreeWindow,
} from './channel-tree-window.ts'
import { registerConnectUrls } from './connect-urls.ts'
import { controlVideoWindow } from './popouts.ts'
import { viewPreferencesOf } from './view-preferences.ts'

const SMALLEST_WINDOW = { width: 120, height: 100 }

/** The main window, what it shows, and how windows look. */
export const mainWindow = {
  requests: {
    'app.showMainWindow': (_, { application }) => application.windows.showMain(),
    'app.focusMainWindow': (_, { application }) => {
      const main = application.windows.main()
      if (main?.isVisible() && !main.isMinimized()) main.focus()
    },
    'app.hideMainWindow': (_, { application }) => application.windows.hideMain(),
    'app.setMainWindowLayout': ({ mode }, { application }) => {
      application.windows.setMainLayout(mode)
      return { ok: true }
    },
    'app.flashWindow': (_, { application }) => application.windows.main()?.flashFrame(true),
    'app.quit': (_, { application }) => void application.quit(),
    'app.takePendingConnectUrl': (_, { window, application }) =>
      application.windows.takePendingConnectUrl(window),
    'app.claimStartupConnect': (_, { window, application }) =>
      application.windows.claimStartupConnect(window),

    'app.openChannelTreeWindow': async (_, { application }) => {
      await openChannelTreeWindow(application, application.windows)
      return { ok: true }
    },
    'app.closeChannelTreeWindow': () => {
      closeChannelTreeWindow()
      return { ok: true }
    },
    'app.controlVideoWindow': (mode, { window, application }) =>
      window === application.windows.main()
        ? controlVideoWindow(mode)
        : { ok: false, maximized: false, fullscreen: false },
    'app.getChannelTreePopout': () => ({ open: isChannelTreePopoutOpen() }),
    'app.getViewPreferences': (_, { application }) => viewPreferencesOf(application).get(),
    'app.setViewPreferences': async (patch, { application }) => {
      const stored = viewPreferencesOf(application)
      const { channelTreePoppedOut: wasPoppedOut } = stored.get()
      const preferences = stored.patch(patch)
      broadcast('app.viewPreferencesChanged', preferences)
      const { channelTreePoppedOut } = preferences
      if (channelTreePoppedOut && !wasPoppedOut) await openChannelTreeWindow(application, application.windows)
      if (!channelTreePoppedOut && wasPoppedOut) closeChannelTreeWindow()
      await stored.kept()
      return preferences
    },

    'app.setColorScheme': setColorScheme,
    'app.noteUnsaved': inWindow((isUnsaved, { window }) => noteUnsaved(window, isUnsaved)),
    'app.resizeWindow': inWindow((wanted, { window }) => {
      const [width, height] = window.getContentSize()
      const [minWidth, minHeight] = window.getMinimumSize()
      window.setContentSize(
        Math.max(Math.round(wanted.width ?? width), minWidth, SMALLEST_WINDOW.width),
        Math.max(Math.round(wanted.height ?? height), minHeight, SMALLEST_WINDOW.height),
      )
      return { ok: true }
    }),
  },
  started: registerConnectUrls,
} satisfies Subject
