import { type PercentSetting, readPercent } from '@brondal/shared/audio/percent.ts'
import type { PersistedAudioPreferences } from '@brondal/shared/audio/records.ts'
import { toVoiceActivationMode } from '@brondal/shared/audio/voice-activation.ts'
import type { VoiceOptions } from '@brondal/shared/audio/voice-options.ts'
import { applySettings } from './controller/microphone-settings.ts'
import { persistDevicePreferences } from './preferences.ts'
import { getSharedNativeVoice } from './shared-voice.ts'
import type { Voice } from './voice.ts'

// How loud people hear and are heard. What they change holds at once, and after the next start.

export const setMasterVolume = (voice: Voice, percent: number) =>
  changePercent(voice, 'masterVolume', 'master volume', percent)

export const setMicrophoneVolume = (voice: Voice, percent: number) =>
  changePercent(voice, 'microphoneVolume', 'microphone volume', percent)

export const setPlaybackBoost = (voice: Voice, percent: number) =>
  changePercent(voice, 'playbackBoost', 'playback boost', percent)

export const setNoiseSuppressionStrength = (voice: Voice, percent: number) =>
  changePercent(voice, 'noiseSuppressionStrength', 'noise suppression strength', percent)

export const setVoiceActivationMode = (voice: Voice, mode: string) =>
  change(voice, { voiceActivationMode: toVoiceActivationMode(mode) })

export const setAutoGain = (voice: Voice, autoGain: boolean) => change(voice, { autoGain })

export const setEchoCancellation = (voice: Voice, echoCancellation: boolean) =>
  change(voice, { echoCancellation })

export function setOptions(voice: Voice, options: VoiceOptions): void {
  change(voice, options)
  voice.onOptionsChanged.tell(options)
}

function changePercent(voice: Voice, setting: PercentSetting, name: string, percent: number): void {
  const last = voice.choices[setting]
  const next = readPercent(setting, percent, last)
  if (next !== last) console.info(`[voice] ${name} ${last}% → ${next}%`)
  change(voice, { [setting]: next })
}

function change(voice: Voice, changes: Partial<PersistedAudioPreferences>): void {
  Object.assign(voice.choices, changes)
  const controller = getSharedNativeVoice(voice)
  if (controller) applySettings(controller, voice.choices)
  persistDevicePreferences(voice)
}
