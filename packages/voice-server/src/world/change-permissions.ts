import type { Permissions } from '../records/permission.ts'
import { CHANNEL_GROUP, SERVER_GROUP, showsInTree, tellGroups } from './groups.ts'
import { changeRights, mustHaveAll, mustReachPeople } from './no-way-up.ts'
import type { Subject } from './permission-subjects.ts'
import { mustHavePower, negates } from './permissions.ts'
import { decidesView, refreshStanding } from './standing.ts'
import { refreshView } from './views.ts'
import type { World } from './world.ts'

/** Gives a subject other permissions, which hold at once for everybody whom it concerns. */
export function changePermissions(
  world: World,
  subject: Subject,
  changed: Permissions,
  names: string[],
): void {
  const { author, permissions } = subject
  mustHavePower(world, author, subject.power, subject.needed)
  mustHaveAll(world, author, changed, permissions)
  // What asks for more than somebody could ask for is not theirs to take away.
  mustHaveAll(world, author, askedBy(permissions), changed)
  if (negates(changed, names)) mustReachPeople(world, author, subject.people())
  changeRights(world, author, {
    names,
    people: 'cldbid' in subject.ids ? subject.people() : undefined,
    make: () => subject.replace(changed),
    undo: () => subject.replace(permissions),
  })
  follow(world, subject, names)
}

const askedBy = (permissions: Permissions): Permissions =>
  new Map([...permissions].filter(([name]) => name.includes('_needed_')))

/** The same without asking what its author may do. */
export function restorePermissions(
  world: World,
  subject: Subject,
  changed: Permissions,
  names: string[],
): void {
  subject.replace(changed)
  follow(world, subject, names)
}

function follow(world: World, { author, ids, concerns }: Subject, names: string[]): void {
  for (const client of world.clients.values()) {
    if (concerns(client)) refreshStanding(world, client, names)
    if (names.some(decidesView)) refreshView(world, client, author.channel)
  }
  if ('sgid' in ids && names.some(showsInTree)) tellGroups(world, SERVER_GROUP)
  if ('cgid' in ids && names.some(showsInTree)) tellGroups(world, CHANNEL_GROUP)
}
