import { networkOf, networksOf } from '@brondal/serving/networks.ts'
import { record } from '@brondal/serving/records/record.ts'
import { Refusal } from '../errors.ts'
import { noFileTraffic } from '../records/file-traffic.ts'
import type { Person } from '../records/person.ts'
import { ServerGroup } from './default-groups.ts'
import { type Client, nextId, type World } from './world.ts'

const MOST_PEOPLE = 10_000

export function newPerson(uid: string): Person {
  return record({
    databaseId: 0,
    uid,
    nickname: '',
    description: '',
    avatar: '',
    createdAt: Date.now(),
    lastConnectedAt: 0,
    connections: 0,
    lastAddress: '',
    fileTraffic: { month: '', ...noFileTraffic() },
    serverGroups: new Set(),
    channelGroups: new Map(),
    permissions: new Map(),
    channelPermissions: new Map(),
  })
}

/** Someone whom the server remembers, or a stranger, of whom nothing is kept before they have been let in. */
export function findPerson(world: World, uid: string): Person {
  return world.people.get(uid) ?? newPerson(uid)
}

/** From now on the server knows this person, also after they have left. */
export function rememberPerson(world: World, person: Person): void {
  if (world.people.has(person.uid)) return
  if (world.people.size >= MOST_PEOPLE) forgetSomebody(world)
  person.databaseId = nextId(world, 'person')
  world.people.set(person.uid, person)
}

/**
 * Anyone can make new identities without end. So those go first who have come least often, of these the ones who
 * were last seen longest ago, and never anybody who has been given something.
 */
function forgetSomebody(world: World): void {
  const present = new Set([...world.clients.values()].map(({ person }) => person))
  let least: Person | undefined
  for (const person of world.people.values()) {
    const { serverGroups, channelGroups, permissions, channelPermissions } = person
    const given = serverGroups.size + channelGroups.size + permissions.size + channelPermissions.size
    if (given > 0 || present.has(person)) continue
    const comesLess =
      !least ||
      person.connections < least.connections ||
      (person.connections === least.connections && person.lastConnectedAt < least.lastConnectedAt)
    if (comesLess) least = person
  }
  if (least) forgetPerson(world, least.uid)
}

/** With somebody goes their avatar, which no list shows. */
export function forgetPerson({ people, files }: World, uid: string): void {
  people.delete(uid)
  void files.remove(0, `/avatars/${avatarId(uid)}`)
}

/** Avatars are kept by the unique id of their owner, written in the letters a to p. */
export function avatarId(uid: string): string {
  const letter = (digit: string) => String.fromCharCode(97 + Number.parseInt(digit, 16))
  return Buffer.from(uid, 'base64').toString('hex').replace(/./g, letter)
}

export function isAdministrator({ serverGroups }: Person): boolean {
  return serverGroups.has(ServerGroup.admin)
}

export function hasAdministrator({ people }: World): boolean {
  return people.values().some(isAdministrator)
}

export function personNumbered(world: World, databaseId: string | undefined): Person {
  const person = world.people.values().find((known) => String(known.databaseId) === databaseId)
  if (!person) throw new Refusal('noSuchPerson')
  return person
}

/** Whom the server has given no group. Anybody can come as one, under any name and from as many addresses as they like. */
export function isStranger(person: Person | undefined): boolean {
  return !person?.serverGroups.size
}

/**
 * Whose budget pays for logins and guesses: those whom the server has given a group have one of their own, all
 * others share that of their address, if they have one. So nobody keeps the members out who live in the same house.
 */
export function spenderOf({ person, address }: Pick<Client, 'person' | 'address'>): string {
  return isStranger(person) && address ? networkOf(address) : person.uid
}

/** With whom somebody shares what all need at the same time, such as the server's attention: a whole street is one. */
export const crowdOf = (client: Pick<Client, 'person' | 'address'>): string => crowdAt(spenderOf(client))
export const crowdAt = (address: string): string => networksOf(address).at(-1)!.name
