import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { Subject } from '../../requests/subject.ts'
import type { Session } from '../../session/session.ts'
import {
  captureBroadcastVideo,
  dropVideoBroadcasts,
  leaveVideoBroadcasts,
  refreshVideoBroadcasts,
} from './broadcasts.ts'
import { takeBroadcastsAlong } from './own-broadcasts.ts'
import { captureOwnRtcStreamAssignment, forgetViewer, viewerJoined, viewerLeft } from './viewers.ts'

/** Cameras and screens in the own channel. What pages ask of them is answered in `media`. */
export const channelVideo = {
  connected: (session) => void refreshVideoBroadcasts(session),
  clientLeft: forgetSharer,
  commands: {
    notifybroadcastvideo: captureBroadcastVideo,
    notifyclientmoved: followMove,
    notifyrtcstreamassignment: captureOwnRtcStreamAssignment,
    notifystreamjoined: viewerJoined,
    notifystreamleft: viewerLeft,
  },
} satisfies Subject

function followMove(session: Session, { clid, cfid, ctid }: NotifyRow): void {
  if (cfid && cfid === ctid) return
  const clientId = parseInteger(clid, 0)
  if (clientId !== session.service.ownClientId()) {
    forgetSharer(session, clientId)
    return
  }
  leaveVideoBroadcasts(session)
  takeBroadcastsAlong(session)
}

function forgetSharer(session: Session, clientId: number): void {
  dropVideoBroadcasts(session, (entry) => entry.clientId === clientId)
  forgetViewer(session, clientId)
}
