import { Refusal } from '../errors.ts'
import { binds, isAskedByChannels, isForShow, LIMITS_AT_ZERO, PERMISSION_NAMES } from '../permission-ids.ts'
import type { Permissions } from '../records/permission.ts'
import type { Person } from '../records/person.ts'
import { asMakers, kindsOf } from './kinds-of-people.ts'
import { isAdministrator, newPerson } from './people.ts'
import {
  type Holder,
  isMore,
  meantValue,
  mustReach,
  permissionOf,
  SKIPS_CHANNELS,
  UNLIMITED,
} from './permissions.ts'
import type { World } from './world.ts'

// Nobody gives themselves or others more than they have. Only administrators do, who can always get out of what holds
// them back. Every way to change rights goes through here.

/** Somebody's rights wherever they are, without what a channel adds to them. */
export function everywhere(world: World, { person }: Pick<Holder, 'person'>): Holder {
  return { person, channel: world.root }
}

/** Nobody hands out more than they have. What stood there before may stay. */
export function mustHaveAll(world: World, author: Holder, given: Permissions, before?: Permissions): void {
  const permission = whatLacks(world, author, given, before)
  if (permission) throw new Refusal('missingPermission', { permission })
}

/** The first permission that somebody would need in order to give these. */
function whatLacks(
  world: World,
  author: Holder,
  given: Permissions,
  before?: Permissions,
): string | undefined {
  if (isAdministrator(author.person)) return
  for (const [name, entry] of given) {
    const value = meantValue(name, entry)!
    const old = before?.get(name)
    const isNew = !old || isFreer(name, value, meantValue(name, old)!)
    if (isNew && isFreer(name, value, mostToGive(world, author, name))) return name
    if (entry.skip && !old?.skip && permissionOf(world, author, SKIPS_CHANNELS) === 0) return SKIPS_CHANNELS
  }
}

/** Whoever may change rights at all may also protect people and channels, as far as that power reaches. */
function mostToGive(world: World, author: Holder, name: string, channel = author.channel): number {
  if (isForShow(name)) return UNLIMITED
  // What a channel asks for stands beside what it gives, and is nobody's own.
  const own = isAskedByChannels(name) ? 0 : permissionOf(world, author, name, channel)
  if (!name.includes('_needed_')) return own
  const inChannel = author.channel === world.root ? '' : 'channel_'
  const protecting = permissionOf(world, author, `i_${inChannel}permission_modify_power`)
  return isMore(protecting, own) ? protecting : own
}

/** Whether somebody may do more with one value than with the other. */
function isFreer(name: string, value: number, other: number): boolean {
  const meant = (each: number) => (each > 0 || each === UNLIMITED ? each : (LIMITS_AT_ZERO.get(name) ?? 0))
  return binds(name) ? isMore(meant(other), meant(value)) : isMore(meant(value), meant(other))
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

type Change = {
  /** The permissions that may be others afterwards. */
  names: Iterable<string>
  /** Whose rights they are, unless it may be anybody. */
  people?: Person[]
  make(): void
  undo(): void
}

/**
 * Makes a change, unless somebody would then have more than its author. It may give people something, or only take away
 * what has held them back: a limit, or a group that says less than the others.
 */
export function changeRights(world: World, author: Holder, change: Change): void {
  const { people = [...world.people.values(), newPerson('')], make, undo } = change
  const named = new Set(change.names)
  // With this one, all that channels say begins or ceases to count.
  const changed = named.has(SKIPS_CHANNELS) ? named.union(new Set(PERMISSION_NAMES)) : named
  const names = [...changed].filter((name) => !isForShow(name) && !isAskedByChannels(name))
  if (!isAdministrator(author.person) && names.length > 0) {
    const kinds = kindsOf(world, people, author.channel, names)
    const holders = () => [...kinds, ...asMakers(world, kinds)]
    const values = () => holders().map((holder) => names.map((name) => permissionOf(world, holder, name)))
    const before = values()
    make()
    const after = values()
    undo()
    for (const [index, { channel }] of holders().entries()) {
      const permission = names.find((name, at) => {
        const value = after[index]![at]!
        const isGiven = isFreer(name, value, before[index]![at]!)
        return isGiven && isFreer(name, value, mostToGive(world, author, name, channel))
      })
      if (permission) throw new Refusal('missingPermission', { permission })
    }
  }
  make()
}
