import type { PersistedAudioPreferences } from '@brondal/shared/audio/records.ts'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import { Failure } from '../../i18n/failure.ts'
import { DEFAULT_AUDIO_DEVICE_PREFERENCES } from '../audio-preferences.ts'
import type { ControllerCore, MicrophoneOperations } from '../contract.ts'
import { resolveNativeDeviceSelection } from '../devices/resolve.ts'

/** How loud everything is, and how the microphone is treated. */
export function createMicrophoneSettings({ engine, controller }: ControllerCore): MicrophoneOperations {
  let settings = DEFAULT_AUDIO_DEVICE_PREFERENCES
  let waitsForSpeech = false
  let hearNoLevel = () => {}

  function configureMicrophone(): void {
    const { voiceActivationMode: mode, activationThreshold: threshold } = settings
    engine.configure_microphone({
      volume: settings.microphoneVolume / 100,
      voiceActivation: waitsForSpeech ? { mode, threshold } : null,
      noiseSuppressionStrength: settings.noiseSuppressionStrength,
      autoGain: settings.autoGain,
      echoCancellation: settings.echoCancellation,
    })
  }

  function stopMicLevelMonitor(): void {
    hearNoLevel()
    engine.stop_level_meter()
  }

  return {
    applySettings(choices) {
      logSwitches(settings, choices)
      settings = { ...choices }
      engine.set_master_volume(settings.masterVolume / 100)
      configureMicrophone()
      controller.setPlaybackBoostPercent(settings.playbackBoost)
      controller.setAutoVolume(settings.autoVolume)
      engine.configure_listening({
        ownClicks: settings.ownMicClicks,
        otherClicks: settings.otherMicClicks,
        comfortNoiseDb: settings.comfortNoise ? settings.comfortNoiseDb : null,
        monoSound: settings.monoSoundMode,
      })
    },

    setVoiceActivation(isOn) {
      if (isOn === waitsForSpeech) return
      waitsForSpeech = isOn
      configureMicrophone()
    },

    async startMicLevelMonitor(selection, hear) {
      stopMicLevelMonitor()
      const { device } = resolveNativeDeviceSelection(engine.available_devices().inputs, selection)
      if (!device) throw new Failure('settings.audio.noDevices')
      const hearNoMore = engine.on('level', hear)
      hearNoLevel = hearNoMore
      try {
        await engine.start_level_meter(device.id)
      } catch (error) {
        hearNoMore()
        const reason = errorMessage(error)
        throw new Failure('voice.microphoneNotTested', { device: device.name, reason }, { cause: error })
      }
    },
    stopMicLevelMonitor,
  }
}

/** The volumes are logged where people change them. */
function logSwitches(last: PersistedAudioPreferences, next: PersistedAudioPreferences): void {
  const word = (isOn: boolean) => (isOn ? 'on' : 'off')
  if (next.voiceActivationMode !== last.voiceActivationMode) {
    console.info(`[native-voice] voice activation mode ${next.voiceActivationMode}`)
  }
  if (next.autoGain !== last.autoGain) {
    console.info(`[native-voice] automatic gain control ${word(next.autoGain)}`)
  }
  if (next.echoCancellation !== last.echoCancellation) {
    console.info(`[native-voice] echo canceller ${word(next.echoCancellation)}`)
  }
}
