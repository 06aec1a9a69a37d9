import type { ServerSubject } from '../session/subject.ts'
import { resolvePlayableFile } from '../sound-packs/pack-files.ts'
import { inWindow } from '../windows/asker.ts'
import { voiceOf } from './app-voice.ts'
import { keepLastRecording } from './last-recording.ts'
import { followVoices } from './server/follow.ts'

const done = { ok: true } as const

export const voice = {
  requests: {
    'voice.getState': (_, { application }) => voiceOf(application).getState(),
    'voice.applyStartupPreferences': (choices, { application }) =>
      voiceOf(application).applyStartupPreferences(choices),
    'voice.getAudioPreferences': (_, { application }) => voiceOf(application).getPersistedAudioPreferences(),

    'voice.setMuted': (muted, { application }) => voiceOf(application).setMuted(muted),
    'voice.setDeafened': (deafened, { application }) => voiceOf(application).setDeafened(deafened),
    'voice.setVoiceActivation': ({ enabled, threshold, pushToTalk }, { application }) =>
      voiceOf(application).setVoiceActivation(enabled, threshold, pushToTalk),
    'voice.setPushToTalkHeld': (isHeld, { application }) => voiceOf(application).setPttHeld(isHeld),
    'voice.setWhisperTarget': (target, { session, application }) =>
      voiceOf(application).startWhisper(target, session),
    'voice.setWhisperHeld': (isHeld, { application }) => voiceOf(application).setWhisperHeld(isHeld),
    'voice.stopWhisper': (_, { application }) => voiceOf(application).stopWhisper(),

    'voice.setMasterVolume': (percent, { application }) => voiceOf(application).setMasterVolume(percent),
    'voice.setMicrophoneVolume': (percent, { application }) =>
      voiceOf(application).setMicrophoneVolume(percent),
    'voice.setPlaybackBoost': (percent, { application }) => voiceOf(application).setPlaybackBoost(percent),
    'voice.setNoiseSuppression': (percent, { application }) => {
      voiceOf(application).setNoiseSuppressionStrength(percent)
      return done
    },
    'voice.setVoiceActivationMode': (mode, { application }) => {
      voiceOf(application).setVoiceActivationMode(mode)
      return done
    },
    'voice.setAutoGain': (isOn, { application }) => {
      voiceOf(application).setAutoGain(isOn)
      return done
    },
    'voice.setEchoCancellation': (isOn, { application }) => {
      voiceOf(application).setEchoCancellation(isOn)
      return done
    },
    'voice.setOptions': (options, { application }) => voiceOf(application).setOptions(options),
    'voice.setClientLocalAudio': (audio, { session, application }) =>
      voiceOf(application).setClientLocalAudio(audio, session),
    'voice.restoreClientAudio': (stored, { application }) => voiceOf(application).restoreClientAudio(stored),
    'voice.silenceContacts': (uniqueIds, { application }) => voiceOf(application).silenceContacts(uniqueIds),
    'voice.startMicrophoneTest': (device, call) => {
      voiceOf(call.application).beginTestSilence(call)
      return voiceOf(call.application).startMicLevelTest(device, call)
    },
    'voice.stopMicrophoneTest': (_, call) => {
      voiceOf(call.application).endTestSilence(call)
      voiceOf(call.application).stopMicLevelTest()
    },

    'voice.sendFrame': (frame, { application }) => voiceOf(application).sendFrame(frame),
    'voice.listDevices': (_, { application }) => voiceOf(application).getDevices(),
    'voice.setInputDevice': (device, { application }) => voiceOf(application).setInputDevice(device),
    'voice.setOutputDevice': (device, { application }) => voiceOf(application).setOutputDevice(device),
    'voice.setAudioBackends': (backends, { application }) => voiceOf(application).setAudioBackends(backends),
    'voice.applyAudioSettings': (settings, { application }) =>
      voiceOf(application).applyAudioSettings(settings),
    'voice.recoverCaptureAfterMedia': async (_, { application }) => {
      await voiceOf(application).recoverCaptureAfterMedia()
      return done
    },

    'voice.playLocalSound': async ({ path, packId = '', file = '', ...sound }, { application }) => {
      const found = path ?? (await resolvePlayableFile(packId, file))
      await voiceOf(application).playLocalSound({ path: found, ...sound })
      return done
    },
    'voice.startRecording': async (_, { application }) => {
      await voiceOf(application).startRecording()
      return done
    },
    'voice.stopRecording': inWindow((_, { window, application }) =>
      voiceOf(application).stopRecording(window),
    ),
  },

  follow(application) {
    const service = voiceOf(application)
    return followVoices(() => service)
  },
  async beforeEnd(application, window) {
    if (!voiceOf(application).hasRecording()) return true
    // Whoever has said that they leave is not heard while they look for a place for the file.
    await Promise.all([keepLastRecording(application, window), application.connection.disconnectAll()])
    return true
  },
} satisfies ServerSubject
