import type { PermissionOverviewEntry, PermissionOverviewQuery } from '@brondal/shared/permissions/records.ts'
import { parseFloatValue, parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

/** Set in a permission's id where the row is about the power to grant it. */
const GRANT_BIT = 0x8000

/** Every permission that bears on somebody in a channel, in the order of the server: it decides which one counts. */
export async function getPermissionOverview(
  { service }: Session,
  { clientDatabaseId, channelId }: PermissionOverviewQuery,
): Promise<PermissionOverviewEntry[]> {
  const values = { cldbid: clientDatabaseId, cid: channelId }
  const options = { notifications: ['notifypermoverview'], timeoutMs: 12_000 }
  const rows = await service.execCommandCollectingNotifies('permoverview', values, options)
  return rows.map((row) => {
    const permission = parseInteger(row.p, 0)
    return {
      type: parseInteger(row.t, 0),
      id1: parseInteger(row.id1, 0),
      id2: parseInteger(row.id2, 0),
      permissionId: permission & ~GRANT_BIT,
      granted: (permission & GRANT_BIT) !== 0,
      value: parseFloatValue(row.v, 0),
      negated: row.n === '1',
      skip: row.s === '1',
    }
  })
}
