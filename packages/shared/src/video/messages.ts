/*
 * Describes the messages about video: choosing a source, starting and stopping broadcasts, the
 * WebRTC handshake, joining the broadcasts of others and the state of the video window. Session
 * descriptions and ICE candidates go out by request and come in by event, and a further event
 * tells which client a stream belongs to. The list of broadcasts and the video permissions each
 * have a request for the present value and an event of the same shape for later changes.
 */
import { z } from 'zod'
import { wholeNumber } from '../messages/fields.ts'
import { anyTabRequest, event, request, tabEvent, tabRequest } from '../messages/operation.ts'
import { done, mayBeLeftOut, nothing, orElse } from '../messages/payloads.ts'
import {
  ChannelVideoWindowModeSchema,
  ChannelVideoWindowStateSchema,
  LocalBroadcastEndedSchema,
  MediaSourceSchema,
  OwnStreamViewersSchema,
  RtcIceCandidateSchema,
  RtcSessionDescriptionSchema,
  RtcStreamAssignmentSchema,
  RtcStreamStateSchema,
  ScreenBroadcastSchema,
  VideoBroadcastConfigureResultSchema,
  VideoBroadcastConfigureSchema,
  VideoBroadcastEntrySchema,
  VideoBroadcastJoinSchema,
  VideoBroadcastPermissionsSchema,
  VideoStopSchema,
} from './records.ts'

/**
 * `ok` can only be true, so this shape has no room for a failed start. Configuring a broadcast
 * differs: its result may say false and give a reason.
 */
const broadcastStarted = z.object({ ok: z.literal(true), ssrc: wholeNumber, bitrate: wholeNumber })

/**
 * Mind the units: the bitrates of broadcasts are in bits per second, while `maxKbps` counts
 * kilobits, so a limit of 2500 stands against a bitrate of 2_500_000. Each `withoutTab` value has
 * to fit the answer beside it: an empty list for broadcasts, undefined for stopping and leaving,
 * and for permissions both kinds allowed with a null limit, which means not reported.
 */
export const video = {
  'media.listSources': request(
    mayBeLeftOut(z.object({ thumbnails: z.boolean().default(true) })),
    z.array(MediaSourceSchema),
  ),
  'media.setPreferredSource': request(
    z.object({
      sourceId: z.string(),
      includeAudio: z.boolean().default(false),
      loopbackOnly: z.boolean().default(false),
    }),
    done,
  ),
  /** Answers where the page can read it. Null where there is no way to it. */
  'media.recordComputerSound': request(nothing, z.string().nullable()),
  'media.startCamera': tabRequest(ScreenBroadcastSchema, broadcastStarted),
  'media.startScreenShare': tabRequest(ScreenBroadcastSchema, broadcastStarted),
  'media.stopBroadcast': tabRequest(mayBeLeftOut(VideoStopSchema), nothing, { withoutTab: undefined }),
  'media.configureBroadcast': anyTabRequest(
    VideoBroadcastConfigureSchema,
    VideoBroadcastConfigureResultSchema,
  ),
  'media.getVideoPermissions': tabRequest(nothing, VideoBroadcastPermissionsSchema, {
    withoutTab: { screen: true, camera: true, maxKbps: null },
  }),
  'media.sendRtcDescription': tabRequest(RtcSessionDescriptionSchema, nothing),
  'media.sendRtcIceCandidate': tabRequest(RtcIceCandidateSchema, nothing),
  'media.resetRtcSession': tabRequest(nothing, nothing),
  'media.listBroadcasts': tabRequest(nothing, z.array(VideoBroadcastEntrySchema), { withoutTab: [] }),
  'media.joinBroadcast': tabRequest(VideoBroadcastJoinSchema, nothing),
  'media.leaveBroadcast': tabRequest(VideoBroadcastJoinSchema, nothing, { withoutTab: undefined }),
  'app.controlVideoWindow': request(
    orElse(ChannelVideoWindowModeSchema, { action: 'get' }),
    ChannelVideoWindowStateSchema,
  ),

  'connection.ownStreamViewersChanged': tabEvent(OwnStreamViewersSchema),
  // The server's own row in both: its keys are for the WebRTC session to read.
  'media.rtcDescriptionReceived': tabEvent(z.record(z.string(), z.string())),
  'media.rtcIceCandidateReceived': tabEvent(z.record(z.string(), z.string())),
  'media.rtcStreamAssigned': tabEvent(RtcStreamAssignmentSchema),
  'media.rtcStreamStateChanged': tabEvent(RtcStreamStateSchema),
  'media.broadcastsChanged': tabEvent(z.array(VideoBroadcastEntrySchema), 'broadcasts'),
  'media.ownBroadcastEnded': tabEvent(LocalBroadcastEndedSchema),
  /** The line to the server is back, and whatever people shared goes on if they are where it was lost. */
  'media.broadcasterReturned': tabEvent(z.object({ isSamePlace: z.boolean() })),
  'media.videoPermissionsChanged': tabEvent(VideoBroadcastPermissionsSchema),
  /** To the main window only. */
  'app.videoWindowChanged': event(ChannelVideoWindowStateSchema),
}
