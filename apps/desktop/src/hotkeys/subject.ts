import type { ServerSubject } from '../session/subject.ts'
import { voiceOf } from '../voice/app-voice.ts'
import { inWindow } from '../windows/asker.ts'
import { setCapturing } from './capturing.ts'
import { hotkeysOf } from './service.ts'

export const hotkeys = {
  requests: {
    'voice.configurePushToTalk': (config, { window, application }) => {
      const service = hotkeysOf(application)
      if (window) service.followWindow(window)
      service.configure(config)
      return { backgroundCapable: service.isBackgroundCapable() }
    },
    'voice.configureWhisperHolds': ({ holds }, { application }) => {
      const service = hotkeysOf(application)
      service.configureAuxiliaryHolds(voiceOf(application).configureWhisperHoldBindings(holds))
      return { backgroundCapable: service.isBackgroundCapable() }
    },
    'voice.configureHotkeys': async ({ actions }, { application }) => {
      const service = hotkeysOf(application)
      service.configureActions(actions)
      return { globalCapable: (await service.reach()) !== 'mainWindow' }
    },
    'voice.getKeyReach': (_, { application }) => hotkeysOf(application).reach(),
    'voice.setCapturing': inWindow((isCapturing, { window }) => setCapturing(window, isCapturing)),
  },
} satisfies ServerSubject
