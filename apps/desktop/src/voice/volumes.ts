import { type PercentSetting, readPercent } from '@brondal/shared/audio/percent.ts'
import type { PersistedAudioPreferences } from '@brondal/shared/audio/records.ts'
import { toVoiceActivationMode } from '@brondal/shared/audio/voice-activation.ts'
import type { VoiceOptions } from '@brondal/shared/audio/voice-options.ts'
import { listeners } from '../application/listeners.ts'
import type { Voice } from './contract.ts'

/** How loud people hear and are heard. What they change holds at once, and after the next start. */
export function createVolumes({ choices, service }: Voice) {
  const onOptionsChanged = listeners<[options: VoiceOptions]>()

  function change(changes: Partial<PersistedAudioPreferences>): void {
    Object.assign(choices, changes)
    service.getSharedNativeVoice()?.applySettings(choices)
    service.persistDevicePreferences()
  }

  const changePercent = (setting: PercentSetting, name: string) => (percent: number) => {
    const last = choices[setting]
    const next = readPercent(setting, percent, last)
    if (next !== last) console.info(`[voice] ${name} ${last}% → ${next}%`)
    change({ [setting]: next })
  }

  return {
    setMasterVolume: changePercent('masterVolume', 'master volume'),
    setMicrophoneVolume: changePercent('microphoneVolume', 'microphone volume'),
    setPlaybackBoost: changePercent('playbackBoost', 'playback boost'),
    setNoiseSuppressionStrength: changePercent('noiseSuppressionStrength', 'noise suppression strength'),
    setVoiceActivationMode: (mode: string) => change({ voiceActivationMode: toVoiceActivationMode(mode) }),
    setAutoGain: (autoGain: boolean) => change({ autoGain }),
    onOptionsChanged,
    setOptions(options: VoiceOptions): void {
      change(options)
      onOptionsChanged.tell(options)
    },
    setEchoCancellation: (echoCancellation: boolean) => change({ echoCancellation }),
  }
}
