/*
 * Brings the stored audio choices and the wish to wait for speech to the engine, and runs the
 * level meter for trying out a microphone. Settings live on the controller, and whatever
 * configures the engine reads them from there. The meter keeps one listener per controller, which
 * is dropped before the next one starts.
 */
import type { AudioDeviceSelection } from '@brondal/shared/audio/devices.ts'
import type { PersistedAudioPreferences } from '@brondal/shared/audio/records.ts'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import { keptBeside } from '../../application/kept.ts'
import { Failure } from '../../i18n/failure.ts'
import { resolveNativeDeviceSelection } from '../devices/resolve.ts'
import type { VoiceController } from './controller.ts'
import { soundAnew } from './players.ts'

/** All that is stored of how loud everything is, and of how the microphone is treated. */
export function applySettings(controller: VoiceController, choices: PersistedAudioPreferences): void {
  const { engine } = controller
  // Needs the old settings, so it runs before they are replaced.
  logSwitches(controller.settings, choices)
  const settings = { ...choices }
  // Has to precede configureMicrophone and soundAnew, since both work from the controller's
  // settings and would otherwise apply the old ones.
  controller.settings = settings
  // The engine takes factors, the settings hold percent: 80 becomes 0.8.
  engine.set_master_volume(settings.masterVolume / 100)
  configureMicrophone(controller)
  soundAnew(controller)
  engine.configure_listening({
    ownClicks: settings.ownMicClicks,
    otherClicks: settings.otherMicClicks,
    comfortNoiseDb: settings.comfortNoise ? settings.comfortNoiseDb : null,
    monoSound: settings.monoSoundMode,
  })
}

export function waitForSpeech(controller: VoiceController, waitsForSpeech: boolean): void {
  if (waitsForSpeech === controller.waitsForSpeech) return
  controller.waitsForSpeech = waitsForSpeech
  configureMicrophone(controller)
}

function configureMicrophone({ engine, settings, waitsForSpeech }: VoiceController): void {
  const { voiceActivationMode: mode, activationThreshold: threshold } = settings
  // The whole configuration goes out each time, whichever part has changed. Null for
  // voiceActivation means that the microphone does not wait for speech.
  engine.configure_microphone({
    volume: settings.microphoneVolume / 100,
    voiceActivation: waitsForSpeech ? { mode, threshold } : null,
    noiseSuppressionStrength: settings.noiseSuppressionStrength,
    autoGain: settings.autoGain,
    echoCancellation: settings.echoCancellation,
  })
}

/**
 * Starts as a function that does nothing, so that stopping works before any start.
 */
const monitorOf = keptBeside((_: VoiceController) => ({ hearNoLevel() {} }))

export async function startMicLevelMonitor(
  controller: VoiceController,
  selection: AudioDeviceSelection,
  hear: (level: number) => void,
): Promise<void> {
  const { engine } = controller
  // Comes before the device is looked up, so an earlier test ends even if no microphone is found.
  stopMicLevelMonitor(controller)
  const { device } = resolveNativeDeviceSelection(engine.available_devices().inputs, selection)
  if (!device) throw new Failure('settings.audio.noDevices')
  // Listens before the meter starts, so that the first levels are not missed.
  const hearNoLevel = engine.on('level', hear)
  monitorOf(controller).hearNoLevel = hearNoLevel
  try {
    await engine.start_level_meter(device.id)
  } catch (error) {
    // No meter runs now, so hear must not stay subscribed to levels.
    hearNoLevel()
    const reason = errorMessage(error)
    throw new Failure('voice.microphoneNotTested', { device: device.name, reason }, { cause: error })
  }
}

export function stopMicLevelMonitor(controller: VoiceController): void {
  // The listener goes first, then the meter. The engine is told to stop whether or not a test was
  // running.
  monitorOf(controller).hearNoLevel()
  controller.engine.stop_level_meter()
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
