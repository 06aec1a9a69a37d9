import { isCommandNotFoundError } from '../../protocol/errors.ts'
import type { Session } from '../../session/session.ts'
import { fetchChannelDescription } from '../info-panel/channel-details.ts'

const NOTIFICATIONS = [
  'notifychanneldescription',
  'notifychanneldescriptionchanged',
  'channelgetdescription',
  'channeldescription',
]

/** Null where the server keeps it from us: whoever edited it would replace what they have never seen. */
export async function readChannelDescription(session: Session, channelId: bigint): Promise<string | null> {
  const { model, service } = session
  try {
    const rows = await service.execCommandCollectingNotifies(
      'channelgetdescription',
      { cid: channelId },
      { notifications: NOTIFICATIONS },
    )
    const answer = rows.findLast(({ cid = String(channelId) }) => cid === String(channelId))
    if (answer?.channel_description !== undefined) return answer.channel_description
  } catch (error) {
    if (!isCommandNotFoundError(error)) return null
  }
  // Some servers send it a moment later, and others only with the rest of the channel.
  await fetchChannelDescription(session, channelId)
  return model.channelMap.get(channelId)?.description ?? ''
}
