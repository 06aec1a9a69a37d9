import { GRANT_PREFIX } from '@brondal/shared/permissions/headings.ts'
import type {
  PermissionSubject,
  PermissionValue,
  RemovePermissionValue,
  SetPermissionValue,
} from '@brondal/shared/permissions/records.ts'
import { compareNames } from '../../i18n/compare-names.ts'
import { Failure } from '../../i18n/failure.ts'
import type { CommandValues } from '../../protocol/command.ts'
import { commandErrorId, errorMessage } from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

const INVALID_GROUP = 4864

/** What the commands for each kind of subject begin with. */
const COMMANDS: Record<PermissionSubject['kind'], string> = {
  'server-group': 'servergroup',
  'channel-group': 'channelgroup',
  channel: 'channel',
  client: 'client',
  'client-channel': 'channelclient',
}

function idsOf(subject: PermissionSubject): CommandValues {
  switch (subject.kind) {
    case 'server-group':
      return { sgid: subject.groupId }
    case 'channel-group':
      return { cgid: subject.groupId }
    case 'channel':
      return { cid: subject.channelId }
    case 'client':
      return { cldbid: subject.clientDatabaseId }
    case 'client-channel':
      return { cid: subject.channelId, cldbid: subject.clientDatabaseId }
  }
}

/** The permissions that a group, channel or person has been given. */
export async function listValues(
  { service }: Session,
  subject: PermissionSubject,
): Promise<PermissionValue[]> {
  const command = `${COMMANDS[subject.kind]}permlist`
  try {
    const options = { notifications: [`notify${command}`], switches: ['permsid'], timeoutMs: 15_000 }
    return readValues(await service.execCommandCollectingNotifies(command, idsOf(subject), options))
  } catch (error) {
    throw commandErrorId(error) === INVALID_GROUP && 'groupId' in subject
      ? new Failure(
          subject.kind === 'server-group'
            ? 'permissionGroups.serverGroupGone'
            : 'permissionGroups.channelGroupGone',
          { id: subject.groupId, reason: errorMessage(error) },
        )
      : error
  }
}

/** Servers keep the power to grant a permission as a permission of its own. Here it is part of the other. */
function readValues(rows: NotifyRow[]): PermissionValue[] {
  const values = new Map<string, PermissionValue>()
  for (const row of rows) {
    const told = row.permsid || row.permname || row.name
    if (!told) continue
    const isGrant = told.startsWith(GRANT_PREFIX)
    const name = isGrant ? told.slice(GRANT_PREFIX.length) : told
    const known = values.get(name) ?? { name, value: 0, negated: false, skip: false }
    const value = parseInteger(row.permvalue ?? row.value, 0)
    const flags = {
      negated: (row.permnegated ?? row.negated) === '1',
      skip: (row.permskip ?? row.skip) === '1',
    }
    values.set(name, isGrant ? { ...known, granted: value } : { ...known, value, ...flags })
  }
  return [...values.values()].sort((one, other) => compareNames(one.name, other.name))
}

export async function setValue(session: Session, request: SetPermissionValue): Promise<void> {
  const { mode, value, negated = false, skip = false } = request
  await change(session, 'addperm', request, {
    // Servers keep 32 bits. Icon ids use all of them, and so go as negative numbers.
    permvalue: value | 0,
    permnegated: mode === 'value' && negated,
    permskip: mode === 'value' && skip,
  })
  showInTree(session, request, value)
}

export async function removeValue(session: Session, request: RemovePermissionValue): Promise<void> {
  await change(session, 'delperm', request)
  showInTree(session, request, 0)
}

async function change(
  { service }: Session,
  command: 'addperm' | 'delperm',
  { subject, name, mode }: RemovePermissionValue,
  values?: CommandValues,
): Promise<void> {
  const permsid = mode === 'grant' ? GRANT_PREFIX + name : name
  const row = { ...idsOf(subject), permsid, ...values }
  const client = service.requireConnectedClient()
  await client.execCommand(COMMANDS[subject.kind] + command, row)
}

/** Some permissions of a group are how it looks in the tree. */
function showInTree(
  { service }: Session,
  { subject, name, mode }: RemovePermissionValue,
  value: number,
): void {
  if (mode === 'grant' || !('groupId' in subject)) return
  const target = subject.kind === 'server-group' ? 'server' : 'channel'
  if (name === 'i_group_show_name_in_tree') service.applyGroupNameMode(target, subject.groupId, value)
  if (name === 'i_group_sort_id') service.applyGroupSortId(target, subject.groupId, value)
  if (name === 'i_icon_id') service.applyGroupIconId(target, subject.groupId, value)
}
