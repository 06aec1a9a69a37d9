import type { Subject } from '../requests/subject.ts'
import { findSoundFile } from '../sound-packs/files.ts'

const done = { ok: true } as const

export const voice = {
  requests: {
    'voice.getState': (_, { services }) => services.voice.getState(),
    'voice.applyStartupPreferences': (choices, { services }) =>
      services.voice.applyStartupPreferences(choices),
    'voice.getAudioPreferences': (_, { services }) => services.voice.getPersistedAudioPreferences(),

    'voice.setMuted': (muted, { services }) => services.voice.setMuted(muted),
    'voice.setDeafened': (deafened, { services }) => services.voice.setDeafened(deafened),
    'voice.setVoiceActivation': ({ enabled, threshold, pushToTalk }, { services }) =>
      services.voice.setVoiceActivation(enabled, threshold, pushToTalk),
    'voice.setPushToTalkHeld': (isHeld, { services }) => services.voice.setPttHeld(isHeld),
    'voice.setWhisperTarget': (target, { session, services }) => services.voice.startWhisper(target, session),
    'voice.setWhisperHeld': (isHeld, { services }) => services.voice.setWhisperHeld(isHeld),
    'voice.stopWhisper': (_, { services }) => services.voice.stopWhisper(),

    'voice.setMasterVolume': (percent, { services }) => services.voice.setMasterVolume(percent),
    'voice.setMicrophoneVolume': (percent, { services }) => services.voice.setMicrophoneVolume(percent),
    'voice.setPlaybackBoost': (percent, { services }) => services.voice.setPlaybackBoost(percent),
    'voice.setNoiseSuppression': (percent, { services }) => {
      services.voice.setNoiseSuppressionStrength(percent)
      return done
    },
    'voice.setVoiceActivationMode': (mode, { services }) => {
      services.voice.setVoiceActivationMode(mode)
      return done
    },
    'voice.setAutoGain': (isOn, { services }) => {
      services.voice.setAutoGain(isOn)
      return done
    },
    'voice.setEchoCancellation': (isOn, { services }) => {
      services.voice.setEchoCancellation(isOn)
      return done
    },
    'voice.setClientLocalAudio': (audio, { session, services }) =>
      services.voice.setClientLocalAudio(audio, session),
    'voice.restoreClientAudio': (stored, { services }) => services.voice.restoreClientAudio(stored),
    'voice.startMicrophoneTest': (device, { window, services }) =>
      services.voice.startMicLevelTest(device, window),
    'voice.stopMicrophoneTest': (_, { services }) => services.voice.stopMicLevelTest(),

    'voice.sendFrame': (frame, { services }) => services.voice.sendFrame(frame),
    'voice.listDevices': (_, { services }) => services.voice.getDevices(),
    'voice.setInputDevice': (device, { services }) => services.voice.setInputDevice(device),
    'voice.setOutputDevice': (device, { services }) => services.voice.setOutputDevice(device),
    'voice.setAudioBackends': (backends, { services }) => services.voice.setAudioBackends(backends),
    'voice.applyAudioSettings': (settings, { services }) => services.voice.applyAudioSettings(settings),
    'voice.recoverCaptureAfterMedia': async (_, { services }) => {
      await services.voice.recoverCaptureAfterMedia()
      return done
    },

    'voice.playLocalSound': async ({ path, packId = '', file = '', volume }, { services }) => {
      await services.voice.playLocalSound({ path: path ?? findSoundFile(packId, file), volume })
      return done
    },
    'voice.startRecording': async (_, { services }) => {
      await services.voice.startRecording()
      return done
    },
    'voice.stopRecording': (_, { window, services }) => services.voice.stopRecording(window),
  },
} satisfies Subject
