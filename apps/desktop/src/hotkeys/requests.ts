import type { Subject } from '../requests/subject.ts'
import { setTyping } from './typing.ts'

export const hotkeys = {
  requests: {
    'voice.configurePushToTalk': (config, { services }) => {
      services.hotkeys.configure(config)
      return { backgroundCapable: services.hotkeys.isBackgroundCapable() }
    },
    'voice.configureWhisperHolds': ({ holds }, { services }) => {
      services.hotkeys.configureAuxiliaryHolds(services.voice.configureWhisperHoldBindings(holds))
      return { backgroundCapable: services.hotkeys.isBackgroundCapable() }
    },
    'voice.configureHotkeys': ({ actions }, { services }) => {
      services.hotkeys.configureActions(actions)
      return { globalCapable: services.hotkeys.isGlobalCapable() }
    },
    'voice.setTyping': (typing, { window }) => setTyping(window, typing),
  },
} satisfies Subject
