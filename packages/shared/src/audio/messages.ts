import { z } from 'zod'
import { anyTabRequest, event, request } from '../messages/operation.ts'
import { done, mayBeLeftOut, nothing, orElse } from '../messages/payloads.ts'
import {
  AudioDeviceChoiceSchema,
  AudioDeviceListSchema,
  ClientLocalAudioSchema,
  MicLevelEventSchema,
  MutedClientSchema,
  NativeAudioBackendSchema,
  PersistedAudioPreferencesSchema,
  StoredClientAudioSchema,
  VoiceActivationModeSchema,
  VoiceOptionsSchema,
} from './records.ts'

export const audio = {
  'voice.listDevices': request(nothing, AudioDeviceListSchema),
  'voice.setInputDevice': request(AudioDeviceChoiceSchema, nothing),
  'voice.setOutputDevice': request(AudioDeviceChoiceSchema, nothing),
  'voice.setVoiceActivation': request(
    z.object({ enabled: z.boolean(), threshold: z.number(), pushToTalk: z.boolean() }),
    nothing,
  ),
  // The volumes and strengths are percentages, which the voice service brings into their range.
  'voice.setMasterVolume': request(z.number(), nothing),
  'voice.setPlaybackBoost': request(z.number(), nothing),
  'voice.setMicrophoneVolume': request(z.number(), nothing),
  'voice.setNoiseSuppression': request(z.number(), done),
  'voice.setAutoGain': request(z.boolean(), done),
  'voice.setVoiceActivationMode': request(orElse(VoiceActivationModeSchema, 'volume-gate'), done),
  'voice.setEchoCancellation': request(z.boolean(), done),
  'voice.setOptions': request(VoiceOptionsSchema, nothing),
  'voice.setAudioBackends': request(
    z.object({ captureBackend: NativeAudioBackendSchema, playbackBackend: NativeAudioBackendSchema }),
    nothing,
  ),
  'voice.applyStartupPreferences': request(PersistedAudioPreferencesSchema, nothing),
  'voice.applyAudioSettings': request(
    PersistedAudioPreferencesSchema.pick({ inputDeviceId: true, outputDeviceId: true }).extend(
      PersistedAudioPreferencesSchema.pick({
        inputDeviceName: true,
        outputDeviceName: true,
        captureBackend: true,
        playbackBackend: true,
      }).partial().shape,
    ),
    z.object({ restarted: z.boolean() }),
  ),
  'voice.getAudioPreferences': request(
    nothing,
    // Without a file on disk these are the defaults, and what the page remembers counts more.
    PersistedAudioPreferencesSchema.extend({ storedOnDisk: z.boolean() }),
  ),
  'voice.setClientLocalAudio': anyTabRequest(ClientLocalAudioSchema, nothing),
  'voice.restoreClientAudio': request(StoredClientAudioSchema, nothing),
  /** Whom people want to hear on no server, by their unique ids. */
  'voice.silenceContacts': request(z.array(z.string()), nothing),
  'voice.startMicrophoneTest': request(
    mayBeLeftOut(z.object({ inputDeviceId: z.string().optional(), inputDeviceName: z.string().optional() })),
    nothing,
  ),
  'voice.stopMicrophoneTest': request(nothing, nothing),

  /** A plugin has turned somebody off or on again. The pages keep it as if people had done so. */
  'voice.clientMuted': event(MutedClientSchema),
  /** `listDevices` answers something else now. */
  'voice.devicesChanged': event(nothing),
  'voice.microphoneLevel': event(MicLevelEventSchema),
}
