import { Refusal } from '../errors.ts'
import { defaultServerGroups, ServerGroup } from './default-groups.ts'
import { membersOf } from './groups.ts'
import { isAdministrator } from './people.ts'
import type { Subject } from './permission-subjects.ts'
import { isMore, type Permission } from './permissions.ts'
import type { Group, Person, World } from './world.ts'

// The server must never be left without anybody who can rule it, and nobody else could mend that.

const AT_FIRST = defaultServerGroups().get(ServerGroup.admin)!.permissions

/** Before somebody leaves a group, or the server's memory. */
export function mustLeaveAdministrator(world: World, person: Person, group: Group): void {
  if (group.id === ServerGroup.admin && isOnlyAdministrator(world, person))
    throw new Refusal('lastAdministrator')
}

export function isOnlyAdministrator(world: World, { uid }: Person): boolean {
  const administrators = membersOf(world, world.serverGroups.get(ServerGroup.admin)!)
  return administrators.length === 1 && administrators[0]!.uid === uid
}

/** Whether the permissions are those of the administrators' group, and somebody is in it. */
export function areOwnAsAdministrator(person: Person, { ids }: Subject): boolean {
  return ids.sgid === ServerGroup.admin && isAdministrator(person)
}

/**
 * Whether a change only gives back what is missing: to the administrators' group, by one of them, what it had at
 * first, and to the only administrator what she has taken from herself. One wrong click could never be undone
 * otherwise, since people change only what they have the power to change.
 */
export function restoresAdministrator(
  world: World,
  person: Person,
  subject: Subject,
  changed: ReadonlyMap<string, Permission>,
  names: string[],
): boolean {
  if (areOwnAsAdministrator(person, subject))
    return names.every((name) =>
      isBetween(subject.permissions.get(name), changed.get(name), AT_FIRST.get(name)),
    )
  const isHerself = 'cldbid' in subject.ids && subject.ids.cldbid === person.databaseId
  return isHerself && isOnlyAdministrator(world, person) && !names.some((name) => changed.has(name))
}

function isBetween(before?: Permission, after?: Permission, first?: Permission): boolean {
  if (!after || !first) return after === first
  const isLess = before && !before.negated && isMore(before.value, after.value)
  return !after.negated && !isLess && !isMore(after.value, first.value)
}
