import { z } from 'zod'
import { filledText, positiveNumber, wholeNumber } from '../messages/fields.ts'

export const MediaSourceSchema = z.object({
  id: z.string(),
  label: z.string(),
  kind: z.enum(['camera', 'screen', 'window']),
  thumbnail: z.string().optional(),
  icon: z.string().optional(),
})
export type MediaSource = z.infer<typeof MediaSourceSchema>

export const RtcSessionDescriptionSchema = z.object({
  mode: z.enum(['offer', 'answer']),
  sdp: filledText,
})
export type RtcSessionDescription = z.infer<typeof RtcSessionDescriptionSchema>

/** With neither line nor candidate it marks the end of the candidates. */
export const RtcIceCandidateSchema = z.object({
  mediaLine: wholeNumber.optional(),
  candidate: z.string().optional(),
})
export type RtcIceCandidate = z.infer<typeof RtcIceCandidateSchema>

/** Which client a media stream belongs to. Servers fill either field for the stream and for the client. */
export const RtcStreamAssignmentSchema = z.object({
  streamid: z.string().optional(),
  streamId: wholeNumber.optional(),
  /** 0 or absent releases the stream. */
  sclid: z.string().optional(),
  clientId: wholeNumber.optional(),
  /** 0 or 1 voice, 2 camera, 3 screen, 4 the sound of a screen share. */
  media: z.string().optional(),
})
export type RtcStreamAssignment = z.infer<typeof RtcStreamAssignmentSchema>

export const RtcStreamStateSchema = RtcStreamAssignmentSchema.extend({ state: z.string().optional() })

const VideoBroadcastModeSchema = z.enum(['screen', 'camera'])
export type VideoBroadcastMode = z.infer<typeof VideoBroadcastModeSchema>

/** The mode as servers write it: 0 camera, 1 screen. */
const VideoBroadcastTypeSchema = z.union([z.literal(0), z.literal(1)])
export type VideoBroadcastType = z.infer<typeof VideoBroadcastTypeSchema>

export const ScreenBroadcastSchema = z.object({
  ssrc: wholeNumber,
  /** Bits per second. */
  maxBitrate: wholeNumber.default(4_000_000),
  /** Milliseconds. */
  keyframeInterval: wholeNumber.default(5000),
  /** The track with the system's sound; 0 shares without sound. */
  audioSsrc: wholeNumber.default(0),
})
export type ScreenBroadcast = z.infer<typeof ScreenBroadcastSchema>

/** Without a mode both broadcasts stop. */
export const VideoStopSchema = z.object({
  mode: VideoBroadcastModeSchema.optional(),
})

export const VideoBroadcastConfigureSchema = z.object({
  mode: VideoBroadcastModeSchema,
  /** Bits per second. */
  bitrate: wholeNumber,
})

export const VideoBroadcastConfigureResultSchema = z.object({
  ok: z.boolean(),
  mode: VideoBroadcastModeSchema,
  bitrate: z.number(),
  reason: z.enum(['not-connected', 'permission', 'failed']).optional(),
  message: z.string().optional(),
})
export type VideoBroadcastConfigureResult = z.infer<typeof VideoBroadcastConfigureResultSchema>

export const VideoBroadcastPermissionsSchema = z.object({
  screen: z.boolean(),
  camera: z.boolean(),
  /** null: not reported by the server, -1: unlimited. */
  maxKbps: z.number().nullable(),
})
export type VideoBroadcastPermissions = z.infer<typeof VideoBroadcastPermissionsSchema>

export const VideoBroadcastEntrySchema = z.object({
  clientId: positiveNumber,
  broadcastId: wholeNumber,
  type: VideoBroadcastTypeSchema,
  nickname: z.string().optional(),
})
export type VideoBroadcastEntry = z.infer<typeof VideoBroadcastEntrySchema>

export const VideoBroadcastJoinSchema = z.object({
  broadcastId: wholeNumber,
  type: VideoBroadcastTypeSchema,
})
export type VideoBroadcastJoin = z.infer<typeof VideoBroadcastJoinSchema>

const LocalBroadcastEndReasonSchema = z.enum(['permission', 'failed'])

/** An own broadcast that could not go on after a change of the channel. */
export const LocalBroadcastEndedSchema = z.object({
  mode: VideoBroadcastModeSchema,
  reason: LocalBroadcastEndReasonSchema,
  message: z.string(),
})
export type LocalBroadcastEnded = z.infer<typeof LocalBroadcastEndedSchema>

export const ChannelVideoWindowModeSchema = z.object({
  action: z.enum([
    'toggle-maximize',
    'toggle-fullscreen',
    'maximize',
    'unmaximize',
    'enter-fullscreen',
    'exit-fullscreen',
    'focus',
    'get',
  ]),
})
export type ChannelVideoWindowMode = z.infer<typeof ChannelVideoWindowModeSchema>

export const ChannelVideoWindowStateSchema = z.object({
  ok: z.boolean(),
  maximized: z.boolean(),
  fullscreen: z.boolean(),
})
export type ChannelVideoWindowState = z.infer<typeof ChannelVideoWindowStateSchema>

export const OwnStreamViewersSchema = z.object({
  viewers: z.array(z.object({ clientId: positiveNumber, nickname: z.string() })),
})
export type OwnStreamViewers = z.infer<typeof OwnStreamViewersSchema>
