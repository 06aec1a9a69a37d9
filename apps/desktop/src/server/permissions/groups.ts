/*
 * Lists, creates, copies, renames and deletes server groups and channel groups. Both kinds run
 * through the same functions, with `WORDS` supplying the names that differ. The session's model
 * holds the known groups: `refreshGroups` brings it in line with the server, and `listGroups`
 * reads from it and leaves out what the own client may not edit. Commands that add, rename or
 * remove a group are followed by a refresh, so the model does not lag behind.
 */
import { sortGroupsBySortId } from '@brondal/shared/permissions/group-order.ts'
import type {
  CopyPermissionGroup,
  CopyPermissionValues,
  CreatePermissionGroup,
  DeletePermissionGroup,
  ListPermissionGroupsRequest,
  PermissionGroup,
  PermissionGroupTarget,
  RenamePermissionGroup,
} from '@brondal/shared/permissions/records.ts'
import { compareNames } from '../../i18n/compare-names.ts'
import { Failure } from '../../i18n/failure.ts'
import type { CommandValues } from '../../protocol/command.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

/**
 * `id` names the group a command is about, while `source` and `copy` name the two ends of a copy
 * command.
 */
const WORDS = {
  server: { command: 'servergroup', id: 'sgid', source: 'ssgid', copy: 'tsgid' },
  channel: { command: 'channelgroup', id: 'cgid', source: 'scgid', copy: 'tcgid' },
} as const

const GROUP_TYPE_TEMPLATE = 0
const GROUP_TYPE_QUERY = 2

/** The groups that the own client may see: from what the session knows, or asked for anew. */
export async function listGroups(
  session: Session,
  { target, live }: ListPermissionGroupsRequest,
): Promise<PermissionGroup[]> {
  // Without `live` no command goes out, and the answer is as old as the last thing the session
  // heard.
  if (live) await refreshGroups(session, target)
  return filterGroups(session, knownGroups(session, target))
}

/** An unanswered question leaves what is known. */
async function refreshGroups(session: Session, target: PermissionGroupTarget): Promise<void> {
  const { service } = session
  const { command, id } = WORDS[target]
  const notification = `notify${command}list`
  const rows = await service
    .execCommandCollectingNotifies(`${command}list`, {}, { notifications: [notification] })
    .catch(() => [])
  for (const row of rows) service.captureGroup(target, row)

  // Groups that the list no longer names are dropped from the session. An empty list is no ground
  // for that: it also stands for a failed question, and would wipe out everything known.
  const listed = new Set(rows.map((row) => parseInteger(row[id], 0)))
  if (listed.size > 0) service.forgetGroupsExcept(target, listed)
}

function knownGroups({ model }: Session, target: PermissionGroupTarget): PermissionGroup[] {
  const known = target === 'server' ? model.serverGroups : model.channelGroups
  return [...known].map(([id, group]) => ({ id, ...group }))
}

/**
 * A missing permission puts its type number into `hidden`, a granted one puts `false` there.
 * `includes` does not convert, so `false` does not match type 0, and templates stay visible for
 * those who may edit them.
 */
function filterGroups({ service }: Session, groups: PermissionGroup[]): PermissionGroup[] {
  const hidden = [
    !service.hasNeededPermission('b_serverinstance_modify_templates') && GROUP_TYPE_TEMPLATE,
    !service.hasNeededPermission('b_serverinstance_modify_querygroup') && GROUP_TYPE_QUERY,
  ]
  return sortGroupsBySortId(
    groups.filter(({ type }) => !hidden.includes(type)),
    compareNames,
  )
}

/**
 * With a template this becomes a copy, otherwise an empty group is added. A blank name fails
 * before anything is sent.
 */
export async function createGroup(
  session: Session,
  { target, name, type, templateGroupId }: CreatePermissionGroup,
): Promise<PermissionGroup> {
  if (templateGroupId) return copyGroup(session, { target, name, type, sourceGroupId: templateGroupId })
  const values = { name: nameOf(name), type }
  // `values` holds the trimmed name, and the search needs just that: " Moderation " is sent and
  // found as "Moderation".
  const created = await findNewGroup(session, target, values, () =>
    run(session, `${WORDS[target].command}add`, values),
  )
  if (!created) throw new Failure('permissionGroups.createdUnseen')
  return created
}

export async function copyGroup(
  session: Session,
  { target, sourceGroupId, name, type }: CopyPermissionGroup,
): Promise<PermissionGroup> {
  const { command, source, copy } = WORDS[target]
  const values = { name: nameOf(name), type }
  // The target id 0 asks for a new group, so name and type go along. `copyValues` uses the same
  // command with the id of an existing group and without them.
  const copied = await findNewGroup(session, target, values, () =>
    run(session, `${command}copy`, { [source]: sourceGroupId, [copy]: 0, ...values }),
  )
  if (!copied) throw new Failure('permissionGroups.copiedUnseen')
  return copied
}

/** Servers do not tell which id a new group has got, and others may have the same name. */
async function findNewGroup(
  session: Session,
  target: PermissionGroupTarget,
  { name, type }: { name: string; type: number },
  create: () => Promise<void>,
): Promise<PermissionGroup | undefined> {
  // The known ids have to be noted before the command runs, or the new group would be among them.
  // They are taken unfiltered, so hidden groups count as old too.
  const before = new Set(knownGroups(session, target).map(({ id }) => id))
  await create()
  // This list is filtered. A new group that the own client may not see is not found, so
  // `undefined` does not mean that the server made none.
  const groups = await listGroups(session, { target, live: true })
  const fitting = groups.filter((group) => group.name === name && group.type === type)
  // If 6 and 7 were known and 7 and 9 fit, 9 is taken. If no fitting id is new, the first in sort
  // order has to do.
  return fitting.find(({ id }) => !before.has(id)) ?? fitting[0]
}

export async function renameGroup(
  session: Session,
  { target, groupId, name }: RenamePermissionGroup,
): Promise<void> {
  const { command, id } = WORDS[target]
  await run(session, `${command}rename`, { [id]: groupId, name: nameOf(name) })
  // The command has succeeded by now. If the list fails, the old name stays in the session, but
  // the caller gets no error.
  await refreshGroups(session, target)
}

/** The group goes with all its members. */
export async function deleteGroup(
  session: Session,
  { target, groupId }: DeletePermissionGroup,
): Promise<void> {
  const { command, id } = WORDS[target]
  // `force` is what lets the server delete a group that still has members.
  await run(session, `${command}del`, { [id]: groupId, force: true })
  await refreshGroups(session, target)
}

/** Puts the permissions of one group in the place of another's. */
export async function copyValues(
  session: Session,
  { target, sourceGroupId, targetGroupId }: CopyPermissionValues,
): Promise<void> {
  // Refused here, before the server is asked to copy a group onto itself.
  if (sourceGroupId === targetGroupId) throw new Failure('permissionGroups.sameGroup')
  const { command, source, copy } = WORDS[target]
  await run(session, `${command}copy`, { [source]: sourceGroupId, [copy]: targetGroupId })
}

/**
 * Creating, copying and renaming all pass through here, so they agree on what a name is: without
 * outer spaces, and not empty.
 */
function nameOf(name: string): string {
  const trimmed = name.trim()
  if (!trimmed) throw new Failure('permissionGroups.nameMissing')
  return trimmed
}

async function run({ service }: Session, name: string, values: CommandValues): Promise<void> {
  await service.requireConnectedClient().execCommand(name, values)
}
