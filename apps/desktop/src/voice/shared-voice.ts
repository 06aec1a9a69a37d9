import { preferNativeVoice } from '@brondal/native-bridge/prefer-native-voice.ts'
import type { PersistedAudioPreferences } from '@brondal/shared/audio/records.ts'
import type { NativeVoiceController } from './contract.ts'
import type { Speaking } from './speaking.ts'

const SHARED_INIT_RETRY_MS = 2500

/** Opens the one voice controller of the application when somebody first needs it. */
export function createSharedVoice({ choices, controller, service }: Speaking) {
  let opening: Promise<NativeVoiceController | null> | null = null
  let failedAt = -Infinity

  async function open(): Promise<NativeVoiceController | null> {
    try {
      await controller.initialize()
      controller.applySettings(choices)
      console.info('[voice] startup native audio ready')
      return controller
    } catch (error) {
      failedAt = Date.now()
      console.warn('[voice] startup native audio failed', error)
      return null
    } finally {
      opening = null
    }
  }

  return {
    getSharedNativeVoice: () => (controller.isInitialized() ? controller : null),
    async ensureSharedNativeVoice({ force = true } = {}): Promise<NativeVoiceController | null> {
      if (!preferNativeVoice()) return null
      if (controller.isInitialized()) return controller
      if (!force && !opening && Date.now() - failedAt < SHARED_INIT_RETRY_MS) return null
      opening ??= open()
      return opening
    },

    /** The main window's page has merged what it remembers with what is stored. */
    async applyStartupPreferences(merged: PersistedAudioPreferences): Promise<void> {
      service.takeStartupPreferences(merged)
      service.setVoiceActivation(merged.voiceActivation, merged.activationThreshold, merged.pushToTalk)
      await service.ensureSharedNativeVoice({ force: false })
    },
  }
}
