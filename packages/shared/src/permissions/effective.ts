import type { PermissionOverviewEntry } from './records.ts'

/** Where a permission comes from: the `type` of its row. */
export const PermissionSource = {
  serverGroup: 0,
  client: 1,
  channel: 2,
  channelGroup: 3,
  clientInChannel: 4,
} as const

const UNLIMITED = -1

export type OverviewContext = {
  clientDatabaseId: number
  channelId: number
  /** The id of 'b_client_skip_channelgroup_permissions', where the server knows that permission. */
  skipChannelGroupPermissionId?: number
}

type Rows = readonly PermissionOverviewEntry[]

/** The places of the rows that count: one for each permission, and one for the power to grant it. */
export function getEffectivePermissionRowIndexes(rows: Rows, context: OverviewContext): Set<number> {
  const byPermission = Map.groupBy(rows, ({ permissionId, granted }) => `${permissionId} ${granted}`)
  const skipRows = byPermission.get(`${context.skipChannelGroupPermissionId} false`) ?? []
  const skip = basicEffectiveRow(skipRows, context)
  const skipsChannels = skip !== undefined && skip.value >= 1 && !skip.negated

  const effective = new Set(
    [...byPermission.values()].map((same) => effectiveRow(same, context, skipsChannels)),
  )
  return new Set([...rows.keys()].filter((index) => effective.has(rows[index])))
}

/** Of the rows of one permission, the one that counts. What stands closest to the person in the channel goes first. */
function effectiveRow(rows: Rows, context: OverviewContext, skipsChannels: boolean) {
  const { clientDatabaseId, channelId } = context
  const inChannel = rows.find(
    ({ type, id1, id2, granted }) =>
      (type === PermissionSource.clientInChannel || (granted && type === PermissionSource.client)) &&
      id1 === channelId &&
      id2 === clientDatabaseId,
  )
  const basic = basicEffectiveRow(rows, context)
  if (inChannel || skipsChannels || basic?.skip) return inChannel ?? basic
  return (
    rows.find(({ type }) => type === PermissionSource.channelGroup) ??
    rows.find(({ type, id1 }) => type === PermissionSource.channel && id1 === channelId) ??
    basic
  )
}

/** What holds in every channel. */
function basicEffectiveRow(rows: Rows, { clientDatabaseId }: OverviewContext) {
  const own = rows.find(
    ({ type, id1, id2 }) => type === PermissionSource.client && id1 === clientDatabaseId && id2 === 0,
  )
  return own ?? serverGroupRow(rows)
}

/** The most that a group gives or, where one negates it, the least. */
function serverGroupRow(rows: Rows) {
  const all = rows.filter(({ type }) => type === PermissionSource.serverGroup)
  const negated = all.filter((row) => row.negated)
  if (negated.length > 0)
    return negated.reduce((best, row) => (row.value < best.value && row.value !== UNLIMITED ? row : best))
  // An unlimited one counts for those before it alone: servers tell it last.
  return all.reduce<PermissionOverviewEntry | undefined>(
    (best, row) => (!best || row.value > best.value || row.value === UNLIMITED ? row : best),
    undefined,
  )
}
