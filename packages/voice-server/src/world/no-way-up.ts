import { Refusal } from '../errors.ts'
import { isHarmless } from '../permission-ids.ts'
import { type Holder, isMore, mustReach, type Permissions, permissionOf, UNLIMITED } from './permissions.ts'
import type { Person, World } from './world.ts'

/** Somebody's rights wherever they are, without what a channel adds to them. */
export function everywhere(world: World, { person }: Pick<Holder, 'person'>): Holder {
  return { person, channel: world.root }
}

/** Nobody hands out more than they have. What stood there before may stay. */
export function mustHaveAll(world: World, author: Holder, given: Permissions, before?: Permissions): void {
  const permission = whatLacks(world, author, given, before)
  if (permission) throw new Refusal('missingPermission', { permission })
}

/** Whoever may change rights at all may also protect people and channels, as far as that power reaches. */
function mostToGive(world: World, author: Holder, name: string): number {
  if (isHarmless(name)) return UNLIMITED
  const own = permissionOf(world, author, name)
  if (!name.includes('_needed_')) return own
  const inChannel = author.channel === world.root ? '' : 'channel_'
  const protecting = permissionOf(world, author, `i_${inChannel}permission_modify_power`)
  return isMore(protecting, own) ? protecting : own
}

/** The first of these permissions of which somebody has less. */
export function whatLacks(
  world: World,
  author: Holder,
  given: Permissions,
  before?: Permissions,
): string | undefined {
  for (const [name, { value }] of given) {
    const isNew = isMore(value, before?.get(name)?.value ?? 0)
    if (isNew && isMore(value, mostToGive(world, author, name))) return name
  }
}

/** What a group negates, its members lose. Some people are protected from that, or anybody could depose them. */
export function mustReachPeople(world: World, author: Holder, people: Person[]): void {
  for (const person of people) {
    const needed = permissionOf(
      world,
      everywhere(world, { person }),
      'i_client_needed_permission_modify_power',
    )
    mustReach(world, author, 'i_client_permission_modify_power', needed)
  }
}

/**
 * Makes a change that may free these people from what holds them back, unless somebody would then have more than its
 * author.
 */
export function changeRights(
  world: World,
  author: Holder,
  change: { people: Person[]; names: string[]; make(): void; undo(): void },
): void {
  const { people, names, make, undo } = change
  const { channel } = author
  const valueIn = (person: Person, name: string) => permissionOf(world, { person, channel }, name)
  const limits = names.map((name) => mostToGive(world, author, name))
  const before = people.map((person) => names.map((name) => valueIn(person, name)))
  make()
  const permission = names.find((name, position) =>
    people.some((person, index) => {
      const value = valueIn(person, name)
      return isMore(value, before[index]![position]!) && isMore(value, limits[position]!)
    }),
  )
  if (!permission) return
  undo()
  throw new Refusal('missingPermission', { permission })
}
