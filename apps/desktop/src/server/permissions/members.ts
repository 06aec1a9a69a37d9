/*
 * Reads and changes who belongs to a server group, and finds the database id by which members are
 * named in these commands. Rows from different commands carry that id under different names, and
 * `databaseIdIn` reads both. It gives 0 for "no id", and the callers rely on 0 being falsy.
 */
import type {
  PermissionGroupClient,
  PermissionGroupClientMutate,
  ResolveClientDatabaseId,
} from '@brondal/shared/permissions/records.ts'
import { Failure } from '../../i18n/failure.ts'
import type { CommandValues } from '../../protocol/command.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

/** Who is in a server group. */
export async function listGroupClients(
  { service }: Session,
  groupId: number,
): Promise<PermissionGroupClient[]> {
  // Asked with `names` first. If that fails for whatever reason, the same question goes out
  // without the switch, and an error of this second try reaches the caller.
  const ask = (switches: string[]) =>
    service.execCommandCollectingNotifies(
      'servergroupclientlist',
      { sgid: groupId },
      { notifications: ['notifyservergroupclientlist'], switches },
    )
  // Not every server tells names.
  const rows = await ask(['names']).catch(() => ask([]))
  // Rows without a usable id are left out, since such a member could not be removed again. An
  // empty name becomes `undefined`.
  return rows.flatMap((row) => {
    const clientDatabaseId = databaseIdIn(row)
    if (!clientDatabaseId) return []
    const nickname = row.client_nickname || row.name || undefined
    return [{ clientDatabaseId, uniqueId: row.cluid || undefined, nickname }]
  })
}

export const addGroupClient = (session: Session, member: PermissionGroupClientMutate) =>
  change(session, 'servergroupaddclient', member)

export const removeGroupClient = (session: Session, member: PermissionGroupClientMutate) =>
  change(session, 'servergroupdelclient', member)

/**
 * Adding and removing differ in the command alone. A refusal by the server goes to the caller.
 */
async function change(
  { service }: Session,
  command: string,
  { groupId, clientDatabaseId }: PermissionGroupClientMutate,
): Promise<void> {
  const values = { sgid: groupId, cldbid: clientDatabaseId }
  await service.requireConnectedClient().execCommand(command, values)
}

/** The id under which the server remembers somebody, who may be away. */
export async function resolveClientDatabaseId(
  { service }: Session,
  { clientId, uniqueId }: ResolveClientDatabaseId,
): Promise<{ clientDatabaseId: number }> {
  const ask = async (command: string, values: CommandValues, notification: string) => {
    const options = { notifications: [notification], timeoutMs: 5_000 }
    const [row] = await service.execCommandCollectingNotifies(command, values, options)
    return databaseIdIn(row)
  }
  // The client id is tried first. If it is missing, or its answer holds no id, the unique id gets
  // its turn, which also works for people who are not connected. With neither, the result is falsy
  // and the failure follows.
  const clientDatabaseId =
    (clientId && (await ask('clientinfo', { clid: clientId }, 'notifyclientinfo'))) ||
    (uniqueId && (await ask('clientgetdbidfromuid', { cluid: uniqueId }, 'notifyclientdbidfromuid')))
  if (!clientDatabaseId) throw new Failure('permissions.noDatabaseId')
  return { clientDatabaseId }
}

/**
 * The default lets `ask` pass on the missing first row of an empty answer. Missing, unreadable and
 * negative ids all end as 0.
 */
const databaseIdIn = (row: NotifyRow = {}) =>
  Math.max(0, parseInteger(row.client_database_id ?? row.cldbid, 0))
