import { normalizeActivationThreshold } from '@brondal/shared/audio/level-scale.ts'
import type { Speaking } from './speaking.ts'

/** When people are heard: while they hold a key, whenever they speak, or always. */
export function createTalkMode({ choices, service }: Speaking) {
  let isPttHeld = false

  return {
    isPttHeld: () => isPttHeld,
    /** Where no key is needed, it does nothing. */
    setPttHeld(isHeld: boolean): void {
      if (isPttHeld === (isHeld && choices.pushToTalk)) return
      isPttHeld = isHeld
      void service.syncNativeSend()
      service.broadcastState()
    },

    setVoiceActivation(voiceActivation: boolean, threshold: number, pushToTalk: boolean): void {
      const activationThreshold = normalizeActivationThreshold(threshold, choices.activationThreshold)
      Object.assign(choices, { voiceActivation, activationThreshold, pushToTalk })
      isPttHeld &&= pushToTalk
      service.getSharedNativeVoice()?.applySettings(choices)
      void service.syncNativeSend()
      service.broadcastState()
      service.persistDevicePreferences()
    },
  }
}
