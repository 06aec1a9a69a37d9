/*
 * Lists, reads, sends and deletes the messages that the server keeps for people who are away. The
 * two reading functions collect notification rows, look up the senders' names and build the shared
 * part of their results in `readHeader`. Sending and deleting are plain commands on the connected
 * client, whose errors go to the caller. Reading also changes the server, as it sets the read flag
 * there.
 */
import type {
  OfflineMessage,
  OfflineMessageSummary,
  SendOfflineMessage,
} from '@brondal/shared/offline-messages/records.ts'
import { Failure } from '../../i18n/failure.ts'
import { isNoModificationError } from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'
import { resolveSenderNames } from './sender-names.ts'

/** What was written to us while we were away, without the texts. */
export async function listOfflineMessages(session: Session): Promise<OfflineMessageSummary[]> {
  const options = { notifications: ['notifymessagelist'], timeoutMs: 12_000 }
  const rows = await session.service.execCommandCollectingNotifies('messagelist', {}, options)
  // Rows without a `cluid` hand in an empty id here, which `resolveSenderNames` skips.
  const names = await resolveSenderNames(
    session,
    rows.map(({ cluid = '' }) => cluid),
  )
  return rows.map((row) => ({
    ...readHeader(row, names),
    id: row.msgid ?? '',
    read: row.flag_read === '1',
  }))
}

/** The whole message. From then on the server counts it as read. */
export async function getOfflineMessage(session: Session, id: string): Promise<OfflineMessage> {
  const options = { notifications: ['notifymessage'] }
  const [row] = await session.service.execCommandCollectingNotifies('messageget', { msgid: id }, options)
  if (!row) throw new Failure('offlineMessages.gone')
  // This comes after the check above, so that a message that is gone gets no flag. An error from
  // it makes the whole reading fail, except for the one that `markRead` swallows.
  await markRead(session, id)
  const names = await resolveSenderNames(session, [row.cluid ?? ''])
  return { ...readHeader(row, names), id: row.msgid ?? id, read: true, message: row.message ?? '' }
}

async function markRead({ service }: Session, id: string): Promise<void> {
  try {
    await service.requireConnectedClient().execCommand('messageupdateflag', { msgid: id, flag: true })
  } catch (error) {
    // It was read before.
    if (!isNoModificationError(error)) throw error
  }
}

/**
 * A sender whose name is unknown appears under the unique id, so `gone=` is shown as `gone=`. A
 * missing timestamp becomes 0.
 */
function readHeader(row: NotifyRow, names: ReadonlyMap<string, string>) {
  const senderUid = row.cluid ?? ''
  return {
    senderUid,
    senderName: names.get(senderUid) ?? senderUid,
    subject: row.subject ?? '',
    timestamp: parseInteger(row.timestamp, 0),
  }
}

export async function sendOfflineMessage(
  { service }: Session,
  { recipientUid, subject, message }: SendOfflineMessage,
): Promise<void> {
  const values = { cluid: recipientUid, subject, message }
  await service.requireConnectedClient().execCommand('messageadd', values)
}

export async function deleteOfflineMessage({ service }: Session, id: string): Promise<void> {
  await service.requireConnectedClient().execCommand('messagedel', { msgid: id })
}
