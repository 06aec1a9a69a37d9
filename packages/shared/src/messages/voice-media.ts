import { z } from 'zod'
import {
  AudioDeviceListSchema,
  NativeAudioBackendSchema,
  PersistedAudioPreferencesSchema,
  VoiceActivationModeSchema,
} from '../records/audio.ts'
import { WhisperTargetSchema } from '../records/chat.ts'
import { wholeNumber } from '../records/fields.ts'
import { VoiceStateSchema } from '../records/identity-voice-state.ts'
import { SpatialStateSchema, SpatialStateUpdateSchema } from '../records/spatial-voice.ts'
import * as video from '../records/video.ts'
import * as voice from '../records/voice.ts'
import { event, request, send, tabEvent } from './operation.ts'
import { done, mayBeLeftOut, nothing, orElse } from './payloads.ts'

const backgroundCapable = z.object({ backgroundCapable: z.boolean() })
const broadcastStarted = z.object({ ok: z.literal(true), ssrc: wholeNumber, bitrate: wholeNumber })

export const voiceAndMediaFamilies = {
  voice: {
    listDevices: request(nothing, AudioDeviceListSchema),
    getState: request(nothing, VoiceStateSchema),
    setInputDevice: request(voice.AudioDeviceChoiceSchema, nothing),
    setOutputDevice: request(voice.AudioDeviceChoiceSchema, nothing),
    setMuted: request(z.boolean(), nothing),
    setDeafened: request(z.boolean(), nothing),
    setVoiceActivation: request(
      z.object({ enabled: z.boolean(), threshold: z.number(), pushToTalk: z.boolean() }),
      nothing,
    ),
    // The volumes and strengths are percentages, which the voice service brings into their range.
    setMasterVolume: request(z.number(), nothing),
    setPlaybackBoost: request(z.number(), nothing),
    setMicrophoneVolume: request(z.number(), nothing),
    setNoiseSuppression: request(z.number(), done),
    setAutoGain: request(z.boolean(), done),
    setVoiceActivationMode: request(orElse(VoiceActivationModeSchema, 'volume-gate'), done),
    setEchoCancellation: request(z.boolean(), done),
    setAudioBackends: request(
      z.object({ captureBackend: NativeAudioBackendSchema, playbackBackend: NativeAudioBackendSchema }),
      nothing,
    ),
    applyStartupPreferences: request(PersistedAudioPreferencesSchema, nothing),
    applyAudioSettings: request(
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
    getAudioPreferences: request(
      nothing,
      // Without a file on disk these are the defaults, and what the page remembers counts more.
      PersistedAudioPreferencesSchema.extend({ storedOnDisk: z.boolean() }),
    ),
    setClientLocalAudio: request(voice.ClientLocalAudioSchema, nothing),
    /** The answer is empty when a newer call overtook this one. */
    recoverCaptureAfterMedia: request(nothing, done.optional()),

    configurePushToTalk: request(voice.PttConfigSchema, backgroundCapable),
    setPushToTalkHeld: request(z.boolean(), nothing),
    setWhisperTarget: request(WhisperTargetSchema, WhisperTargetSchema),
    stopWhisper: request(nothing, nothing),
    setWhisperHeld: request(z.boolean(), nothing),
    configureWhisperHolds: request(
      z.object({ holds: z.array(voice.WhisperHoldBindingSchema) }),
      backgroundCapable,
    ),
    configureHotkeys: request(
      z.object({ actions: z.array(voice.HotkeyActionBindingSchema) }),
      z.object({ globalCapable: z.boolean() }),
    ),

    startMicrophoneTest: request(
      mayBeLeftOut(
        z.object({ inputDeviceId: z.string().optional(), inputDeviceName: z.string().optional() }),
      ),
      nothing,
    ),
    stopMicrophoneTest: request(nothing, nothing),
    startRecording: request(nothing, done),
    stopRecording: request(
      mayBeLeftOut(z.object({ discard: z.boolean().optional() })),
      voice.RecordingResultSchema,
    ),
    playLocalSound: request(voice.PlayLocalSoundRequestSchema, done),
    getSpatialState: request(nothing, SpatialStateSchema),
    updateSpatialState: request(mayBeLeftOut(SpatialStateUpdateSchema), SpatialStateSchema),

    sendFrame: send(voice.OutgoingVoiceFrameSchema),

    stateChanged: event(VoiceStateSchema),
    frameReceived: event(voice.IncomingVoiceFrameSchema),
    whisperFailed: event(voice.WhisperErrorEventSchema),
    microphoneLevel: event(voice.MicLevelEventSchema),
    spatialStateChanged: event(SpatialStateSchema),
    /** To the main window only. */
    hotkeyPressed: event(z.object({ action: z.string() })),
  },

  media: {
    listSources: request(
      mayBeLeftOut(z.object({ thumbnails: z.boolean().default(true) })),
      z.array(video.MediaSourceSchema),
    ),
    setPreferredSource: request(
      z.object({
        sourceId: z.string(),
        includeAudio: z.boolean().default(false),
        loopbackOnly: z.boolean().default(false),
      }),
      done,
    ),
    startCamera: request(video.ScreenBroadcastSchema, broadcastStarted),
    startScreenShare: request(video.ScreenBroadcastSchema, broadcastStarted),
    stopBroadcast: request(mayBeLeftOut(video.VideoStopSchema), nothing),
    configureBroadcast: request(
      video.VideoBroadcastConfigureSchema,
      video.VideoBroadcastConfigureResultSchema,
    ),
    getVideoPermissions: request(
      mayBeLeftOut(z.object({ connectionId: z.string().optional() })),
      video.VideoBroadcastPermissionsSchema,
    ),
    sendRtcDescription: request(video.RtcSessionDescriptionSchema, nothing),
    sendRtcIceCandidate: request(video.RtcIceCandidateSchema, nothing),
    resetRtcSession: request(mayBeLeftOut(video.RtcSessionResetSchema), nothing),
    listBroadcasts: request(nothing, z.array(video.VideoBroadcastEntrySchema)),
    joinBroadcast: request(video.VideoBroadcastJoinSchema, nothing),
    leaveBroadcast: request(video.VideoBroadcastJoinSchema, nothing),
    sendWatchTogether: request(video.WatchTogetherMessageSchema, nothing),
    searchVideos: request(z.string(), z.array(video.YouTubeSearchResultSchema)),

    // The server's own row in both: its keys are for the WebRTC session to read.
    rtcDescriptionReceived: tabEvent(z.record(z.string(), z.string())),
    rtcIceCandidateReceived: tabEvent(z.record(z.string(), z.string())),
    rtcStreamAssigned: tabEvent(video.RtcStreamAssignmentSchema),
    rtcStreamStateChanged: tabEvent(video.RtcStreamStateSchema),
    broadcastsChanged: tabEvent(z.array(video.VideoBroadcastEntrySchema), 'broadcasts'),
    ownBroadcastEnded: tabEvent(video.LocalBroadcastEndedSchema),
    watchTogetherReceived: tabEvent(video.WatchTogetherEventSchema),
  },
}
