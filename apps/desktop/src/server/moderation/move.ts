/*
 * Moves one client or several into a channel. moveClients goes through moveClient for each id in
 * turn and collects the refusals that concern one person, while another error ends the loop at
 * once. Afterwards it decides between an answer with the number moved, the first refusal, and one
 * failure that names all who are protected.
 */
import { getIntlLocale } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { commandErrorId, ERROR_INSUFFICIENT_PERMISSIONS } from '../../protocol/errors.ts'
import { parseTreeBigInt } from '../../protocol/values.ts'
import { rememberChannelPassword } from '../../session/joining/wanted-channel.ts'
import type { Session } from '../../session/session.ts'
import { sendClientMove } from '../channels/client-move.ts'
import { NO_SUCH_CLIENT } from './kick-ban.ts'

/** Refusals that may be about one person alone: some have left, and some are protected. */
const PERSONAL = [NO_SUCH_CLIENT, ERROR_INSUFFICIENT_PERMISSIONS]

export async function moveClient(
  session: Session,
  clientId: number,
  channelTreeId: string,
  password?: string,
): Promise<void> {
  const { model, service } = session
  service.requireConnectedClient()
  const channelId = parseTreeBigInt(channelTreeId, 'ch-')
  if (channelId === undefined) throw new Failure('channels.invalid')
  await sendClientMove(session, clientId, channelId, password)
  // Only after the move has succeeded, so a refused password is not kept.
  if (clientId === service.ownClientId()) rememberChannelPassword(model, channelId, password)
}

/**
 * One after the other; answers how many were moved. People hear one sound for all of them, and read once who may not be
 * moved.
 */
export async function moveClients(
  session: Session,
  clientIds: number[],
  channelTreeId: string,
  password?: string,
): Promise<number> {
  const { model, service } = session
  // Drops duplicates and invalid ids but keeps the order: 3, 3, 0, 5 becomes 3, 5.
  const ids = [...new Set(clientIds)].filter((id) => Number.isInteger(id) && id > 0)
  const isBulk = ids.length > 1
  const refusals = new Map<number, unknown>()
  if (isBulk) service.beginBulkClientMoveSound()
  try {
    for (const id of ids)
      await moveClient(session, id, channelTreeId, password).catch((error) => {
        // A full channel, for example, stops here; whoever was moved before stays moved.
        if (!PERSONAL.includes(commandErrorId(error))) throw error
        refusals.set(id, error)
      })
  } finally {
    // In a finally block, since an error from the loop must not leave the sound window open.
    if (isBulk) service.scheduleBulkMoveSoundFlush()
  }

  const forbidden = ids.filter((id) => commandErrorId(refusals.get(id)) === ERROR_INSUFFICIENT_PERMISSIONS)
  // Missing permission goes first: with 3 gone and 4 protected, the refusal of 4 is picked.
  const [refusal] = [...forbidden, ...refusals.keys()].map((id) => refusals.get(id))
  // The own client does not count, as moving oneself says nothing about the right to move others.
  const isAnyoneMoved = ids.some((id) => id !== service.ownClientId() && !refusals.has(id))
  if (refusal && !isAnyoneMoved) throw refusal
  if (forbidden.length === 0) return ids.length - refusals.size
  const names = forbidden.map((id) => model.clientMap.get(id)?.nickname ?? `Client ${id}`)
  // Thrown although others may have been moved; those stay where they are now.
  throw new Failure('moderation.moveForbidden', { names: new Intl.ListFormat(getIntlLocale()).format(names) })
}
