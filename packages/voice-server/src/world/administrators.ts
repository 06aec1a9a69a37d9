import { Refusal } from '../errors.ts'
import type { Group } from '../records/group.ts'
import type { Permission } from '../records/permission.ts'
import type { Person } from '../records/person.ts'
import { defaultServerGroups, ServerGroup } from './default-groups.ts'
import { membersOf } from './groups.ts'
import { isAdministrator } from './people.ts'
import type { Subject } from './permission-subjects.ts'
import { type Holder, isMore, mustHave } from './permissions.ts'
import type { World } from './world.ts'

// The server must never be left without anybody who can rule it, and nobody else could mend that.

const AT_FIRST = defaultServerGroups().get(ServerGroup.admin)!.permissions

export function mustLeaveAdministrator(world: World, { uid }: Person, group: Group): void {
  if (group.id !== ServerGroup.admin) return
  const administrators = membersOf(world, group)
  if (administrators.length === 1 && administrators[0]!.uid === uid) throw new Refusal('lastAdministrator')
}

/** Administrators see all of it: what holds them back may also hide. */
export function mustBeAbleToSee(world: World, holder: Holder, right: string): void {
  if (!isAdministrator(holder.person)) mustHave(world, holder, right)
}

/**
 * Whether somebody needs no power for a change of permissions. Administrators take away whatever holds people back, and
 * give their own group what it had at first. They could lock each other out for good otherwise, or themselves by one
 * wrong click.
 */
export function needsNoPower(
  person: Person,
  { ids, permissions }: Subject,
  changed: ReadonlyMap<string, Permission>,
  names: string[],
): boolean {
  if (!isAdministrator(person)) return false
  if (!names.some((name) => changed.has(name))) return true
  return (
    ids.sgid === ServerGroup.admin &&
    names.every((name) => isBetween(permissions.get(name), changed.get(name), AT_FIRST.get(name)))
  )
}

function isBetween(before?: Permission, after?: Permission, first?: Permission): boolean {
  if (!after || !first) return after === first
  const isLess = before && !before.negated && isMore(before.value, after.value)
  return !after.negated && !isLess && !isMore(after.value, first.value)
}
