/*
 * Lists, adds and deletes complaints between people, who are named by their database ids. Listing
 * collects notify rows and maps them to entries, while the other functions send one command
 * through the connected client and resolve when it has been accepted. The model is not touched, so
 * whoever shows a list has to ask for it again after a change.
 */
import type { AddComplaint, ComplaintEntry, DeleteComplaint } from '@brondal/shared/complaints/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

/** About one person, or about everybody. */
export async function listComplaints(
  { service }: Session,
  targetDatabaseId?: number,
): Promise<ComplaintEntry[]> {
  // A target of 0 is treated like none. An undefined value is left out of the command, which then
  // asks about everybody.
  const rows = await service.execCommandCollectingNotifies(
    'complainlist',
    { tcldbid: targetDatabaseId || undefined },
    { notifications: ['notifycomplainlist'], timeoutMs: 12_000 },
  )
  // Only absent names are replaced, so an empty name from the server stays empty. Absent ids and
  // times become 0.
  return rows.map((row) => ({
    targetDatabaseId: parseInteger(row.tcldbid, 0),
    targetName: row.tname ?? t('info.unknown'),
    fromDatabaseId: parseInteger(row.fcldbid, 0),
    fromName: row.fname ?? t('info.unknown'),
    message: row.message ?? '',
    timestamp: parseInteger(row.timestamp, 0),
  }))
}

export async function addComplaint(
  { service }: Session,
  { targetDatabaseId, message }: AddComplaint,
): Promise<void> {
  const values = { tcldbid: targetDatabaseId, message }
  await service.requireConnectedClient().execCommand('complainadd', values)
}

export async function deleteComplaint(
  { service }: Session,
  { targetDatabaseId, fromDatabaseId }: DeleteComplaint,
): Promise<void> {
  // One complaint is named by both people: whom it is about and who made it.
  const values = { tcldbid: targetDatabaseId, fcldbid: fromDatabaseId }
  await service.requireConnectedClient().execCommand('complaindel', values)
}

/** All about one person. */
export async function deleteComplaints({ service }: Session, targetDatabaseId: number): Promise<void> {
  await service.requireConnectedClient().execCommand('complaindelall', { tcldbid: targetDatabaseId })
}
