/*
 * Answers requests about the view, the status bar, autostart, the update channel and the language
 * from the application's services. A change of the view or the status bar is stored first, then
 * broadcast, and the reply is the same object that was broadcast.
 */
import { app } from '@brondal/shell/index.ts'
import { setAppLocale, setAppLocaleFromSystem } from '../i18n/app-locale.ts'
import type { AppServices } from '../services/app-services.ts'
import type { AppWindows } from '../windows/app-windows.ts'
import { broadcast } from '../windows/broadcast.ts'
import { closeChannelTreeWindow, openChannelTreeWindow } from '../windows/channel-tree-window.ts'
import type { RequestHandlers } from './register.ts'

/** What people choose for the application as a whole. Every window hears of a change before its reply. */
export const preferenceHandlers = (services: AppServices, windows: AppWindows) =>
  ({
    'app.getViewPreferences': () => services.viewPreferences.get(),
    'app.setViewPreferences': async (patch) => {
      // Read before the patch, since only a change of this flag moves the window: false to true
      // opens it, true to false closes it, and true to true does neither.
      const { channelTreePoppedOut: wasPoppedOut } = services.viewPreferences.get()
      const preferences = services.viewPreferences.patch(patch)
      broadcast('app.viewPreferencesChanged', preferences)
      const { channelTreePoppedOut } = preferences
      // The preference is already stored and broadcast here. The reply waits until the window is
      // open.
      if (channelTreePoppedOut && !wasPoppedOut) await openChannelTreeWindow(services, windows)
      if (!channelTreePoppedOut && wasPoppedOut) closeChannelTreeWindow()
      return preferences
    },

    'app.getStatusBarPreferences': () => services.statusBarDisplayPreferences.get(),
    'app.setStatusBarPreferences': (patch) => {
      const preferences = services.statusBarDisplayPreferences.patch(patch)
      broadcast('app.statusBarPreferencesChanged', preferences)
      return preferences
    },

    'app.getAutostart': () => services.autostart.get(),
    'app.setAutostart': (change) => services.autostart.set(change),

    'updater.getChannel': () => ({
      channel: services.updatePreferences.getChannel(),
      releaseChannelEnabled: true,
    }),

    'app.getSystemLocale': () => app.getLocale(),
    'app.setLanguage': ({ language: setting }) => {
      // A missing or blank setting, such as two spaces, falls back to the system's locale. Pages
      // are told the language that came of it, not the setting they sent.
      const language = setting?.trim() ? setAppLocale(setting) : setAppLocaleFromSystem(app.getLocale())
      broadcast('app.languageChanged', { language })
      return { ok: true, language }
    },
  }) satisfies RequestHandlers
