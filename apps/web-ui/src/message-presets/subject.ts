import { json } from '../settings/kinds.ts'
import type { Subject } from '../store/subject.ts'
import { type MessagePresets, parsePresetList, readPresets } from './preset.ts'

const SETTINGS = {
  'brondal.client.awayPresets': json([], (stored) => parsePresetList(stored, 'away')),
  'brondal.client.messagePresets': {
    ...json<Partial<MessagePresets>>({}, readPresets),
    changeEvent: 'brondal:message-presets-changed',
  },
}

/** Short texts that people use again and again. */
export const messagePresets: Subject<object, object, typeof SETTINGS> = {
  settings: SETTINGS,
  settingsPages: {
    messages: {
      section: 'general',
      place: 30,
      icon: 'client-change_nickname',
      load: async () => (await import('./MessagesSettings.tsx')).MessagesSettings,
    },
  },
}
