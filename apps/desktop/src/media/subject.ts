/*
 * Connects the pages' requests about video with the server, and the server's RTC messages with the
 * pages. Requests that touch the RTC session pass the ownership check in owner.ts before anything
 * is sent, so a second window fails early. Starting, joining and offering claim the session; the
 * other steps only require that no other window has it. In the other direction, each server
 * command becomes an event for the owner.
 */
import type { ScreenBroadcast, VideoBroadcastMode } from '@brondal/shared/video/records.ts'
import { desktopCapturer } from '@brondal/shell/index.ts'
import { recordComputerSound } from '@brondal/voice-engine/computer-sound/computer-sound.ts'
import { ensureVideoBitrateLimit, videoPermissions } from '../server/video/bitrate-limit.ts'
import { listVideoBroadcasts } from '../server/video/broadcasts.ts'
import {
  configureVideoBroadcast,
  startVideoBroadcast,
  stopVideoBroadcast,
} from '../server/video/own-broadcasts.ts'
import {
  joinVideoBroadcast,
  leaveVideoBroadcast,
  resetRtcSession,
  sendRtcDescription,
  sendRtcIceCandidate,
} from '../server/video/rtc.ts'
import { safeCandidates, withSafeCandidates } from '../server/video/server-address.ts'
import type { Session } from '../session/session.ts'
import type { ServerCall, ServerSubject } from '../session/subject.ts'
import { assertRtcOwner, claimRtc, noteJoin, noteLeave, releaseRtc, tellRtcOwner } from './owner.ts'
import { sources } from './sources.ts'

/** Screens and cameras, as the pages share and watch them. */
export const media = {
  requests: {
    ...sources,
    'media.recordComputerSound': recordComputerSound,

    'media.startCamera': (broadcast, call) => startBroadcast('camera', broadcast, call),
    'media.startScreenShare': (broadcast, call) => startBroadcast('screen', broadcast, call),
    'media.stopBroadcast': async ({ mode }, { session }) => {
      // Without a mode, both are stopped, the screen first. With one, the other broadcast goes on.
      if (mode !== 'camera') await stopVideoBroadcast(session, 'screen')
      if (mode !== 'screen') await stopVideoBroadcast(session, 'camera')
    },
    'media.configureBroadcast': ({ mode, bitrate }, { session }) =>
      session
        ? configureVideoBroadcast(session, mode, bitrate)
        : { ok: false, mode, bitrate, reason: 'not-connected' },
    'media.getVideoPermissions': async (_, { session }) => {
      // The limit has to be there before the permissions are read, since the next call does not
      // wait for anything.
      await ensureVideoBitrateLimit(session)
      return videoPermissions(session)
    },

    'media.sendRtcDescription': async (description, call) => {
      // An offer opens a negotiation, so it may take ownership. Any other description belongs to
      // one already under way and is merely checked.
      const check = description.mode === 'offer' ? claimRtc : assertRtcOwner
      check(call, `rtcsessiondescribe ${description.mode}`)
      await sendRtcDescription(call.session, description)
    },
    'media.sendRtcIceCandidate': async (candidate, call) => {
      assertRtcOwner(call, 'rtcicecandidate')
      await sendRtcIceCandidate(call.session, candidate)
    },
    'media.resetRtcSession': async (_, call) => {
      assertRtcOwner(call, 'rtcsessionreset')
      // The request is started first, then ownership is given up without waiting for the answer.
      // Another window can claim at once, and a failure still reaches the caller through the last
      // await.
      const reset = resetRtcSession(call.session)
      releaseRtc(call)
      await reset
    },

    'media.listBroadcasts': (_, { session }) => listVideoBroadcasts(session),
    'media.joinBroadcast': async (broadcast, call) => {
      // Claiming comes first, so that a window without the right sends nothing. The join is noted
      // after the server has accepted it: a failed join leaves nothing to clean up.
      claimRtc(call, 'broadcastvideojoin')
      await joinVideoBroadcast(call.session, broadcast)
      noteJoin(call, broadcast)
    },
    'media.leaveBroadcast': async (broadcast, call) => {
      assertRtcOwner(call, 'broadcastvideoleave')
      // Forgotten before the server is asked, so that a page that closes meanwhile does not have
      // this picture left a second time.
      noteLeave(call, broadcast)
      await leaveVideoBroadcast(call.session, broadcast)
    },
  },

  started: () => desktopCapturer.putNamesBack(),

  follow: (application) => ({
    commands: {
      notifyrtcsessiondescription: (session, row) =>
        tellRtcOwner(application, 'media.rtcDescriptionReceived')(session, withSafeCandidates(session, row)),
      // One row can yield several candidates, and each goes out as an event of its own. If none
      // remains, the page hears nothing.
      notifyrtcicecandidate: (session, row) => {
        for (const candidate of safeCandidates(session, row.candidate ?? ''))
          tellRtcOwner(application, 'media.rtcIceCandidateReceived')(session, { ...row, candidate })
      },
      notifyrtcstreamassignment: tellRtcOwner(application, 'media.rtcStreamAssigned'),
      notifyrtcstreamstate: tellRtcOwner(application, 'media.rtcStreamStateChanged'),
    },
  }),
} satisfies ServerSubject

/**
 * Shared by camera and screen. The claim throws before the server is asked, so a rejected window
 * starts no broadcast. The ssrc in the answer is the one the page sent, while the bitrate comes
 * from the start itself.
 */
async function startBroadcast(
  mode: VideoBroadcastMode,
  broadcast: ScreenBroadcast,
  call: ServerCall & { session: Session },
) {
  claimRtc(call, `broadcastvideo ${mode}`)
  const bitrate = await startVideoBroadcast(call.session, mode, broadcast)
  return { ok: true as const, ssrc: broadcast.ssrc, bitrate }
}
