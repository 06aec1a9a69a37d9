import type { Subject } from '../requests/subject.ts'
import { broadcast } from '../windows/broadcast.ts'
import { closeChannelTreeWindow, openChannelTreeWindow } from '../windows/channel-tree-window.ts'

/** What people choose for the application as a whole. Every window hears of a change before its reply. */
export const preferences = {
  requests: {
    'app.getViewPreferences': (_, { services }) => services.viewPreferences.get(),
    'app.setViewPreferences': async (patch, { services, windows }) => {
      const { channelTreePoppedOut: wasPoppedOut } = services.viewPreferences.get()
      const preferences = services.viewPreferences.patch(patch)
      broadcast('app.viewPreferencesChanged', preferences)
      const { channelTreePoppedOut } = preferences
      if (channelTreePoppedOut && !wasPoppedOut) await openChannelTreeWindow(services, windows)
      if (!channelTreePoppedOut && wasPoppedOut) closeChannelTreeWindow()
      await services.viewPreferences.kept()
      return preferences
    },

    'app.getStatusBarPreferences': (_, { services }) => services.statusBarDisplayPreferences.get(),
    'app.setStatusBarPreferences': async (patch, { services }) => {
      const preferences = services.statusBarDisplayPreferences.patch(patch)
      broadcast('app.statusBarPreferencesChanged', preferences)
      await services.statusBarDisplayPreferences.kept()
      return preferences
    },

    'app.keepsSecrets': async (_, { services }) => (await services.secretStore).isEncryptionAvailable(),

    'app.getAutostart': (_, { services }) => services.autostart.get(),
    'app.setAutostart': (change, { services }) => services.autostart.set(change),

    'updater.getChannel': (_, { services }) => ({
      channel: services.updatePreferences.getChannel(),
      releaseChannelEnabled: true,
    }),
  },
} satisfies Subject
