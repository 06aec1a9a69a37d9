import type { Subject } from '../store/subject.ts'
import { EVENT_SETTINGS as SETTINGS } from './event-settings.ts'

/** What people are told of outside of the window. */
export const notifications: Subject<object, object, typeof SETTINGS> = {
  settings: SETTINGS,
  settingsPages: {
    notifications: {
      section: 'general',
      place: 70,
      icon: 'client-poke',
      load: async () => (await import('./NotificationSettings.tsx')).NotificationSettings,
    },
  },
}
