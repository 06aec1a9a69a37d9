import { text } from '../settings/kinds.ts'
import type { Subject } from '../store/subject.ts'

const SETTINGS = {
  'brondal.settings.profiles.defaultId': text(),
  'brondal.client.lastNickname': text(),
}

/** Who people are on a server. */
export const identities: Subject<object, object, typeof SETTINGS> = {
  settings: SETTINGS,
  windows: {
    profiles: {
      load: async () => (await import('./ProfilesWindow.tsx')).ProfilesWindow,
    },
    'profile-create': {
      load: async () => (await import('./ProfileCreateWindow.tsx')).ProfileCreateWindow,
    },
  },
}
