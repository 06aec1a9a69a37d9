/*
 * Sends the id of the ban with `offset` and `limit` to the server, which leaves the paging to it,
 * and turns the rows that come back into entries.
 */
import type { BanTriggerEntry, ListBanTriggersRequest } from '@brondal/shared/bans/records.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

/** The attempts to connect that a ban has stopped. */
export async function listBanTriggers(
  { service }: Session,
  { banId, offset, limit }: ListBanTriggersRequest,
): Promise<BanTriggerEntry[]> {
  const rows = await service.execCommandCollectingNotifies(
    'bantriggerlist',
    { banid: banId, offset, limit },
    { notifications: ['notifybantriggerlist'], timeoutMs: 12_000 },
  )
  // Fields that a row lacks become empty texts, and a missing time becomes 0.
  return rows.map((row) => ({
    nickname: row.client_nickname ?? '',
    uniqueId: row.client_unique_identifier ?? '',
    hardwareId: row.client_hardware_identifier ?? '',
    ip: row.connection_client_ip ?? '',
    timestamp: parseInteger(row.timestamp, 0),
  }))
}
