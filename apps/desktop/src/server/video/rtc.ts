import { codedError, VIDEO_BROADCAST_GONE_ERROR } from '@brondal/shared/errors/error-codes.ts'
import type {
  RtcIceCandidate,
  RtcSessionDescription,
  VideoBroadcastJoin,
} from '@brondal/shared/video/records.ts'
import { commandErrorId, errorMessage, wordsOfServer } from '../../protocol/errors.ts'
import type { Session } from '../../session/session.ts'
import { dropVideoBroadcasts } from './broadcasts.ts'
import { forgetOwnBroadcasts } from './own-broadcasts.ts'
import { forgetCandidates } from './server-address.ts'

const NO_SUCH_BROADCAST = 5200

/** What a page and the server tell each other to connect for pictures. */
export async function sendRtcDescription(
  session: Session,
  { mode, sdp }: RtcSessionDescription,
): Promise<void> {
  const client = session.service.requireConnectedClient()
  console.info(`[rtc] sending an ${mode} of ${sdp.length} characters`)
  await client.execCommand('rtcsessiondescribe', { mode, sdp })
}

export async function sendRtcIceCandidate(
  { model }: Session,
  { mediaLine = 0, candidate }: RtcIceCandidate,
): Promise<void> {
  if (!model.client || model.state !== 'connected') return
  // Without one, they have come to their end.
  const values = candidate ? { media_line: mediaLine, candidate } : {}
  try {
    // A page has ten at once. On a slow line, friends' pictures would wait for their turn because of that.
    await model.client.execCommand('rtcicecandidate', values, { patienceMs: 0 })
  } catch (error) {
    console.warn('[rtc] the server does not take a candidate:', errorMessage(error))
  }
}

export async function resetRtcSession(session: Session): Promise<void> {
  const { client, state } = session.model
  if (!client || state !== 'connected') return
  forgetCandidates(session)
  forgetOwnBroadcasts(session)
  await client.execCommand('rtcsessionreset')
}

export async function joinVideoBroadcast(session: Session, broadcast: VideoBroadcastJoin): Promise<void> {
  const client = session.service.requireConnectedClient()
  try {
    await client.execCommand('broadcastvideojoin', named(broadcast))
  } catch (error) {
    if (!isBroadcastGone(error)) throw error
    const { broadcastId, type } = broadcast
    dropVideoBroadcasts(session, (entry) => entry.broadcastId === broadcastId && entry.type === type)
    throw codedError(VIDEO_BROADCAST_GONE_ERROR, '', { cause: error })
  }
}

export async function leaveVideoBroadcast({ model }: Session, broadcast: VideoBroadcastJoin): Promise<void> {
  if (model.state !== 'connected') return
  await model.client?.execCommand('broadcastvideoleave', named(broadcast)).catch(() => {})
}

/** Other servers have a number of their own for it, which nobody has told us. */
const isBroadcastGone = (error: unknown) =>
  commandErrorId(error) === NO_SUCH_BROADCAST || /broadcast does not exist/i.test(wordsOfServer(error))

const named = ({ type, broadcastId }: VideoBroadcastJoin) => ({ bt: type, bid: broadcastId })
