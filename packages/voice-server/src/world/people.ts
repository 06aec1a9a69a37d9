import { nextId, type Person, type World } from './world.ts'

const MOST_PEOPLE = 10_000

export function findPerson(world: World, uid: string): Person {
  const known = world.people.get(uid)
  if (known) return known
  makeRoom(world)
  const person: Person = {
    databaseId: nextId(world, 'person'),
    uid,
    nickname: '',
    description: '',
    avatar: '',
    createdAt: Date.now(),
    lastConnectedAt: 0,
    connections: 0,
    serverGroups: new Set(),
    channelGroups: new Map(),
    permissions: new Map(),
  }
  world.people.set(uid, person)
  return person
}

/** Anyone can make new identities without end, so those who left nothing behind are forgotten in time. */
function makeRoom(world: World): void {
  if (world.people.size < MOST_PEOPLE) return
  const present = new Set([...world.clients.values()].map(({ person }) => person))
  for (const person of world.people.values()) {
    const hasStanding = person.serverGroups.size + person.channelGroups.size + person.permissions.size > 0
    if (hasStanding || present.has(person)) continue
    world.people.delete(person.uid)
    return
  }
}
