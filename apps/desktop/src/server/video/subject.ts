import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import { isInSamePlace } from '../../session/leaving/comeback.ts'
import type { Session } from '../../session/session.ts'
import type { ServerSubject } from '../../session/subject.ts'
import { videoPermissions } from './bitrate-limit.ts'
import {
  captureBroadcastVideo,
  dropVideoBroadcasts,
  leaveVideoBroadcasts,
  refreshVideoBroadcasts,
} from './broadcasts.ts'
import { endOwnBroadcast, takeBroadcastsAlong } from './own-broadcasts.ts'
import { lookUpServer } from './server-address.ts'
import {
  captureOwnRtcStreamAssignment,
  forgetViewer,
  isOwnStream,
  viewerJoined,
  viewerLeft,
} from './viewers.ts'

/** Cameras and screens in the own channel. What pages ask of them is answered in `media`. */
export const channelVideo = {
  connected(session) {
    void lookUpServer(session)
    void refreshVideoBroadcasts(session)
    if (!session.model.isUnsettled)
      session.broadcast('media.broadcasterReturned', { isSamePlace: isInSamePlace(session) })
  },
  clientLeft: forgetSharer,
  commands: {
    notifybroadcastvideo: captureBroadcastVideo,
    notifyclientmoved: followMove,
    notifyclientneededpermissions: followPermission,
    notifyrtcstreamassignment: followAssignment,
    notifystreamjoined: viewerJoined,
    notifystreamleft: viewerLeft,
  },
} satisfies ServerSubject

function followPermission(session: Session, { permid, permsid }: NotifyRow): void {
  const name = session.model.permissionIdToName.get(parseInteger(permid, 0)) ?? permsid
  if (name?.includes('_video_')) session.broadcast('media.videoPermissionsChanged', videoPermissions(session))
}

function followAssignment(session: Session, row: NotifyRow): void {
  const isReleased = parseInteger(row.sclid, 0) === 0
  if (!isReleased) captureOwnRtcStreamAssignment(session, row)
  else if (isOwnStream(session, row.streamid))
    endOwnBroadcast(session, row.media === '3' ? 'screen' : 'camera')
}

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
