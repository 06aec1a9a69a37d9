import { normalizeActivationThreshold } from '@brondal/shared/audio/level-scale.ts'
import type { Speaking } from './speaking.ts'

/** When people are heard: while they hold a key, whenever they speak, or always. */
export function createTalkMode({ choices, service }: Speaking) {
  let isPttHeld = false
  /** People let go of the key with their last word. The microphone closes a moment later. */
  let closing: NodeJS.Timeout | undefined

  function endClosing(): void {
    clearTimeout(closing)
    closing = undefined
  }

  function hold(isHeld: boolean): void {
    endClosing()
    if (isPttHeld === isHeld) return
    isPttHeld = isHeld
    void service.syncNativeSend()
    service.broadcastState()
  }

  return {
    isPttHeld: () => isPttHeld,
    /** Where no key is needed, it does nothing. */
    setPttHeld(isHeld: boolean): void {
      if (isHeld || !isPttHeld || !choices.pttDelay) hold(isHeld && choices.pushToTalk)
      else closing ??= setTimeout(() => hold(false), choices.pttDelaySec * 1000).unref()
    },
    /** Whatever happens after the key, such as a mute, counts at once. */
    endPttDelay(): void {
      if (closing) hold(false)
    },
    /** The key was meant for others than those who would hear it now. */
    releasePtt: () => hold(false),

    setVoiceActivation(voiceActivation: boolean, threshold: number, pushToTalk: boolean): void {
      const activationThreshold = normalizeActivationThreshold(threshold, choices.activationThreshold)
      Object.assign(choices, { voiceActivation, activationThreshold, pushToTalk })
      if (!pushToTalk) endClosing()
      isPttHeld &&= pushToTalk
      service.getSharedNativeVoice()?.applySettings(choices)
      void service.syncNativeSend()
      service.broadcastState()
      service.persistDevicePreferences()
    },
  }
}
