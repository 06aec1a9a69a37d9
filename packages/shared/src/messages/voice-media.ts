/*
 * Describes the messages for sound and video as zod schemas in two families. In `voice`, settings
 * that belong to the machine, such as devices, volumes and hotkeys, use plain requests, while
 * muting, whispering and push-to-talk go through `anyTabRequest`. In `media`, broadcasts and the
 * WebRTC exchange are tied to a tab, but choosing a source and searching videos are not. Sound
 * frames leave one by one through `sendFrame` and arrive in arrays through `framesReceived`. State
 * can be asked for and is also announced with the same schema, as with `getState` and
 * `stateChanged`, so a page can read once and then follow the events.
 */
import { z } from 'zod'
import { TYPING } from '../hotkeys/typing.ts'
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
import { anyTabRequest, event, request, send, tabEvent, tabRequest } from './operation.ts'
import { done, mayBeLeftOut, nothing, orElse } from './payloads.ts'

/**
 * Shared by `configurePushToTalk` and `configureWhisperHolds`, so a change to it reaches both
 * replies. `configureHotkeys` answers under another key, `globalCapable`, and cannot be read with
 * the same code. The flag sits inside an object: a caller that tests the reply itself instead of
 * the field would take { backgroundCapable: false } for a yes, since any object is truthy.
 */
const backgroundCapable = z.object({ backgroundCapable: z.boolean() })
/**
 * The reply of both `startCamera` and `startScreenShare`. `ok` is the literal true, so this record
 * cannot express a failed start: { ok: false, ssrc: 7, bitrate: 500 } does not parse, and neither
 * does a success that lacks one of the numbers. A handler therefore has to know the stream's
 * `ssrc`, its identifier in RTP, and the bitrate before it answers.
 */
const broadcastStarted = z.object({ ok: z.literal(true), ssrc: wholeNumber, bitrate: wholeNumber })

/**
 * Defaults are filled in while parsing, so handlers see complete records: { sourceId: 'a' }
 * reaches `setPreferredSource` with `includeAudio` and `loopbackOnly` both false, and an empty
 * record for `listSources` asks for thumbnails. `applyAudioSettings` is composed from the
 * persisted preferences: the two device ids keep the rule they have there, while the names and
 * backends become optional. A field renamed in those preferences must be renamed here too.
 * `recoverCaptureAfterMedia` may answer undefined, which means overtaken and not failed.
 * `devicesChanged` carries no list, so a listener has to call `listDevices` again.
 */
export const voiceAndMediaFamilies = {
  voice: {
    listDevices: request(nothing, AudioDeviceListSchema),
    getState: anyTabRequest(nothing, VoiceStateSchema),
    setInputDevice: request(voice.AudioDeviceChoiceSchema, nothing),
    setOutputDevice: request(voice.AudioDeviceChoiceSchema, nothing),
    setMuted: anyTabRequest(z.boolean(), nothing),
    setDeafened: anyTabRequest(z.boolean(), nothing),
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
    setClientLocalAudio: anyTabRequest(voice.ClientLocalAudioSchema, nothing),
    restoreClientAudio: request(voice.StoredClientAudioSchema, nothing),
    /** The answer is empty when a newer call overtook this one. */
    recoverCaptureAfterMedia: request(nothing, done.optional()),

    configurePushToTalk: request(voice.PttConfigSchema, backgroundCapable),
    setPushToTalkHeld: anyTabRequest(z.boolean(), nothing),
    setWhisperTarget: anyTabRequest(WhisperTargetSchema, WhisperTargetSchema),
    stopWhisper: anyTabRequest(nothing, nothing),
    setWhisperHeld: anyTabRequest(z.boolean(), nothing),
    configureWhisperHolds: request(
      z.object({ holds: z.array(voice.WhisperHoldBindingSchema) }),
      backgroundCapable,
    ),
    configureHotkeys: request(
      z.object({ actions: z.array(voice.HotkeyActionBindingSchema) }),
      z.object({ globalCapable: z.boolean() }),
    ),
    /** What the keyboard is for in the asking window. */
    setTyping: request(z.enum(TYPING), nothing),

    startMicrophoneTest: request(
      mayBeLeftOut(
        z.object({ inputDeviceId: z.string().optional(), inputDeviceName: z.string().optional() }),
      ),
      nothing,
    ),
    stopMicrophoneTest: request(nothing, nothing),
    startRecording: request(nothing, done),
    /** Asks people where to keep the file, and writes it: an hour of sound would hold up any page. */
    stopRecording: request(nothing, voice.RecordingResultSchema),
    playLocalSound: request(voice.PlayLocalSoundRequestSchema, done),
    getSpatialState: request(nothing, SpatialStateSchema),
    updateSpatialState: request(mayBeLeftOut(SpatialStateUpdateSchema), SpatialStateSchema),

    sendFrame: send(voice.OutgoingVoiceFrameSchema),

    stateChanged: event(VoiceStateSchema),
    /** `listDevices` answers something else now. */
    devicesChanged: event(nothing),
    framesReceived: event(z.array(voice.IncomingVoiceFrameSchema)),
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
    startCamera: tabRequest(video.ScreenBroadcastSchema, broadcastStarted),
    startScreenShare: tabRequest(video.ScreenBroadcastSchema, broadcastStarted),
    stopBroadcast: tabRequest(mayBeLeftOut(video.VideoStopSchema), nothing),
    configureBroadcast: tabRequest(
      video.VideoBroadcastConfigureSchema,
      video.VideoBroadcastConfigureResultSchema,
    ),
    getVideoPermissions: tabRequest(
      mayBeLeftOut(z.object({ connectionId: z.string().optional() })),
      video.VideoBroadcastPermissionsSchema,
    ),
    sendRtcDescription: tabRequest(video.RtcSessionDescriptionSchema, nothing),
    sendRtcIceCandidate: tabRequest(video.RtcIceCandidateSchema, nothing),
    resetRtcSession: tabRequest(mayBeLeftOut(video.RtcSessionResetSchema), nothing),
    listBroadcasts: tabRequest(nothing, z.array(video.VideoBroadcastEntrySchema)),
    joinBroadcast: tabRequest(video.VideoBroadcastJoinSchema, nothing),
    leaveBroadcast: tabRequest(video.VideoBroadcastJoinSchema, nothing),
    sendWatchTogether: tabRequest(video.WatchTogetherMessageSchema, nothing),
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
