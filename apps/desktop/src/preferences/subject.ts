import type { Subject } from '../application/subject.ts'
import { broadcast } from '../windows/broadcast.ts'
import { autostartOf } from './autostart.ts'
import { pageStorageOf } from './page-storage.ts'
import { statusBarPreferencesOf } from './status-bar.ts'
import { windows } from './windows.ts'

/** What people choose for the application as a whole. Every window hears of a change before its reply. */
export const preferences = {
  windows,
  requests: {
    'app.getStatusBarPreferences': (_, { application }) => statusBarPreferencesOf(application).get(),
    'app.setStatusBarPreferences': async (patch, { application }) => {
      const stored = statusBarPreferencesOf(application)
      const preferences = stored.patch(patch)
      broadcast('app.statusBarPreferencesChanged', preferences)
      await stored.kept()
      return preferences
    },

    'app.keepsSecrets': async (_, { application }) => (await application.secretStore).isEncryptionAvailable(),

    'app.stored': (change, { application }) => pageStorageOf(application).add(change),

    'app.getAutostart': (_, { application }) => autostartOf(application).get(),
    'app.setAutostart': (change, { application }) => autostartOf(application).set(change),
  },
} satisfies Subject
