import { flag, record } from '../settings/kinds.ts'
import type { Subject } from '../store/subject.ts'
import { readHotkeys } from './actions.ts'

const SETTINGS = {
  // Nothing but this word turns them off.
  'brondal.settings.hotkeys.global': { ...flag(true), read: (stored: string) => stored !== 'false' },
  'brondal.hotkeys': { ...record(readHotkeys), changeEvent: 'brondal-hotkeys-changed' },
}

/** The keys that act, and what people made of them. */
export const hotkeys: Subject<object, object, typeof SETTINGS> = {
  settings: SETTINGS,
  settingsPages: {
    keymap: {
      section: 'general',
      place: 60,
      icon: 'client-hotkeys',
      load: async () => (await import('./KeymapSettings.tsx')).KeymapSettings,
    },
  },
}
