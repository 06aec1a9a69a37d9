import { Failure } from '../../i18n/failure.ts'
import { parseTreeBigInt } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'
import { sendClientMove } from '../channels/client-move.ts'
import { rememberOwnChannelPassword } from '../channels/join.ts'

export async function moveClient(
  session: Session,
  clientId: number,
  channelTreeId: string,
  password?: string,
): Promise<void> {
  const { service } = session
  service.requireConnectedClient()
  const channelId = parseTreeBigInt(channelTreeId, 'ch-')
  if (channelId === undefined) throw new Failure('channels.invalid')
  await sendClientMove(session, clientId, channelId, password)
  if (clientId === service.ownClientId()) rememberOwnChannelPassword(session, channelId, password)
}

/** One after the other, up to the first that fails. People hear one sound for all of them. */
export async function moveClients(
  session: Session,
  clientIds: number[],
  channelTreeId: string,
  password?: string,
): Promise<void> {
  const { service } = session
  const moved = [...new Set(clientIds)].filter((id) => Number.isInteger(id) && id > 0)
  const isBulk = moved.length > 1
  if (isBulk) service.beginBulkClientMoveSound()
  try {
    for (const id of moved) await moveClient(session, id, channelTreeId, password)
  } finally {
    if (isBulk) service.scheduleBulkMoveSoundFlush()
  }
}
