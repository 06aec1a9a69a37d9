import type { ServerSubject } from '../session/subject.ts'
import { resolvePlayableFile } from '../sound-packs/pack-files.ts'
import { inWindow } from '../windows/asker.ts'
import { voiceRecordOf } from './app-voice.ts'
import {
  applyAudioSettings,
  getDevices,
  setAudioBackends,
  setInputDevice,
  setOutputDevice,
} from './apply-settings.ts'
import { restoreClientAudio, setClientLocalAudio, silenceContacts } from './client-audio.ts'
import { keepLastRecording } from './last-recording.ts'
import { startMicLevelTest, stopMicLevelTest } from './level-test.ts'
import { recoverCaptureAfterMedia } from './media-recovery.ts'
import { setDeafened, setMuted } from './muting.ts'
import { getPersistedAudioPreferences } from './preferences.ts'
import { hasRecording, startRecording, stopRecording } from './recording.ts'
import { sendFrame } from './send-decision.ts'
import { followVoices } from './server/follow.ts'
import { playLocalSound } from './soundboard.ts'
import { applyStartupPreferences } from './startup-preferences.ts'
import { getState } from './state.ts'
import { setPttHeld, setVoiceActivation } from './talk-mode.ts'
import { beginTestSilence, endTestSilence } from './test-silence.ts'
import {
  setAutoGain,
  setEchoCancellation,
  setMasterVolume,
  setMicrophoneVolume,
  setNoiseSuppressionStrength,
  setOptions,
  setPlaybackBoost,
  setVoiceActivationMode,
} from './volumes.ts'
import { endWhisperHold, setWhisperHeld, startWhisper } from './whisper/hold.ts'

const done = { ok: true } as const

export const voice = {
  requests: {
    'voice.getState': (_, { application }) => getState(voiceRecordOf(application)),
    'voice.applyStartupPreferences': (choices, { application }) =>
      applyStartupPreferences(voiceRecordOf(application), choices),
    'voice.getAudioPreferences': (_, { application }) =>
      getPersistedAudioPreferences(voiceRecordOf(application)),

    'voice.setMuted': (muted, { application }) => setMuted(voiceRecordOf(application), muted),
    'voice.setDeafened': (deafened, { application }) => setDeafened(voiceRecordOf(application), deafened),
    'voice.setVoiceActivation': ({ enabled, threshold, pushToTalk }, { application }) =>
      setVoiceActivation(voiceRecordOf(application), enabled, threshold, pushToTalk),
    'voice.setPushToTalkHeld': (isHeld, { application }) => setPttHeld(voiceRecordOf(application), isHeld),
    'voice.setWhisperTarget': (target, { session, application }) =>
      startWhisper(voiceRecordOf(application), target, session),
    'voice.setWhisperHeld': (isHeld, { application }) => setWhisperHeld(voiceRecordOf(application), isHeld),
    'voice.stopWhisper': (_, { application }) => endWhisperHold(voiceRecordOf(application)),

    'voice.setMasterVolume': (percent, { application }) =>
      setMasterVolume(voiceRecordOf(application), percent),
    'voice.setMicrophoneVolume': (percent, { application }) =>
      setMicrophoneVolume(voiceRecordOf(application), percent),
    'voice.setPlaybackBoost': (percent, { application }) =>
      setPlaybackBoost(voiceRecordOf(application), percent),
    'voice.setNoiseSuppression': (percent, { application }) => {
      setNoiseSuppressionStrength(voiceRecordOf(application), percent)
      return done
    },
    'voice.setVoiceActivationMode': (mode, { application }) => {
      setVoiceActivationMode(voiceRecordOf(application), mode)
      return done
    },
    'voice.setAutoGain': (isOn, { application }) => {
      setAutoGain(voiceRecordOf(application), isOn)
      return done
    },
    'voice.setEchoCancellation': (isOn, { application }) => {
      setEchoCancellation(voiceRecordOf(application), isOn)
      return done
    },
    'voice.setOptions': (options, { application }) => setOptions(voiceRecordOf(application), options),
    'voice.setClientLocalAudio': (audio, { session, application }) =>
      setClientLocalAudio(voiceRecordOf(application), audio, session),
    'voice.restoreClientAudio': (stored, { application }) =>
      restoreClientAudio(voiceRecordOf(application), stored),
    'voice.silenceContacts': (uniqueIds, { application }) =>
      silenceContacts(voiceRecordOf(application), uniqueIds),
    'voice.startMicrophoneTest': (device, call) => {
      beginTestSilence(voiceRecordOf(call.application), call)
      return startMicLevelTest(voiceRecordOf(call.application), device, call)
    },
    'voice.stopMicrophoneTest': (_, call) => {
      endTestSilence(voiceRecordOf(call.application), call)
      stopMicLevelTest(voiceRecordOf(call.application))
    },

    'voice.sendFrame': (frame, { application }) => sendFrame(voiceRecordOf(application), frame),
    'voice.listDevices': (_, { application }) => getDevices(voiceRecordOf(application)),
    'voice.setInputDevice': (device, { application }) => setInputDevice(voiceRecordOf(application), device),
    'voice.setOutputDevice': (device, { application }) => setOutputDevice(voiceRecordOf(application), device),
    'voice.setAudioBackends': (backends, { application }) =>
      setAudioBackends(voiceRecordOf(application), backends),
    'voice.applyAudioSettings': (settings, { application }) =>
      applyAudioSettings(voiceRecordOf(application), settings),
    'voice.recoverCaptureAfterMedia': async (_, { application }) => {
      await recoverCaptureAfterMedia(voiceRecordOf(application))
      return done
    },

    'voice.playLocalSound': async ({ path, packId = '', file = '', ...sound }, { application }) => {
      const found = path ?? (await resolvePlayableFile(packId, file))
      await playLocalSound(voiceRecordOf(application), { path: found, ...sound })
      return done
    },
    'voice.startRecording': async (_, { application }) => {
      await startRecording(voiceRecordOf(application))
      return done
    },
    'voice.stopRecording': inWindow((_, { window, application }) =>
      stopRecording(voiceRecordOf(application), window),
    ),
  },

  follow(application) {
    const voice = voiceRecordOf(application)
    return followVoices(() => voice)
  },
  async beforeEnd(application, window) {
    if (!hasRecording(voiceRecordOf(application))) return true
    // Whoever has said that they leave is not heard while they look for a place for the file.
    await Promise.all([keepLastRecording(application, window), application.connection.disconnectAll()])
    return true
  },
} satisfies ServerSubject
