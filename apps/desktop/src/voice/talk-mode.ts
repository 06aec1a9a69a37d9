import { normalizeActivationThreshold } from '@brondal/shared/audio/level-scale.ts'
import { speechAudience } from './audience.ts'
import { applySettings } from './controller/microphone-settings.ts'
import { persistDevicePreferences } from './preferences.ts'
import { syncNativeSend } from './send-decision.ts'
import { getSharedNativeVoice } from './shared-voice.ts'
import { broadcastState } from './state.ts'
import type { Voice } from './voice.ts'

// When people are heard: while they hold a key, whenever they speak, or always.

/** The key to talk went down or up. Where no key is needed, it does nothing. */
export function setPttHeld(voice: Voice, isHeld: boolean): void {
  const { choices } = voice
  // Nobody in the channel waits for the end of a whisper.
  const isDelayed = choices.pttDelay && speechAudience(voice) === 'channel'
  if (isHeld || !voice.isPttHeld || !isDelayed) hold(voice, isHeld && choices.pushToTalk)
  else voice.pttClosing ??= setTimeout(releasePtt, choices.pttDelaySec * 1000, voice).unref()
}

/** Whatever happens after the key, such as a mute, counts at once. */
export function endPttDelay(voice: Voice): void {
  if (voice.pttClosing) releasePtt(voice)
}

/** The key was meant for others than those who would hear it now. */
export const releasePtt = (voice: Voice) => hold(voice, false)

function hold(voice: Voice, isHeld: boolean): void {
  endClosing(voice)
  if (voice.isPttHeld === isHeld) return
  voice.isPttHeld = isHeld
  void syncNativeSend(voice)
  broadcastState(voice)
}

function endClosing(voice: Voice): void {
  clearTimeout(voice.pttClosing)
  voice.pttClosing = undefined
}

export function setVoiceActivation(
  voice: Voice,
  voiceActivation: boolean,
  threshold: number,
  pushToTalk: boolean,
): void {
  const { choices } = voice
  const activationThreshold = normalizeActivationThreshold(threshold, choices.activationThreshold)
  Object.assign(choices, { voiceActivation, activationThreshold, pushToTalk })
  if (!pushToTalk) endClosing(voice)
  voice.isPttHeld &&= pushToTalk
  const controller = getSharedNativeVoice(voice)
  if (controller) applySettings(controller, choices)
  void syncNativeSend(voice)
  broadcastState(voice)
  persistDevicePreferences(voice)
}
