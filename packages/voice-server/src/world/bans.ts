import { networkOf } from '@brondal/serving/networks.ts'
import { makeRoom } from '@brondal/shared/make-room.ts'
import { Refusal } from '../errors.ts'
import type { Ban } from '../records/ban.ts'
import { addInTime } from './in-time.ts'
import { isStranger } from './people.ts'
import { may } from './permissions.ts'
import { shortText } from './values.ts'
import { type Client, nextId, type World } from './world.ts'

export type Visit = { uid: string; address: string; names: string[] }

const MOST_BANS = 10_000
const MOST_ATTEMPTS = 1000
const FOR_EVER = Number.MAX_SAFE_INTEGER

export function addBan(
  world: World,
  { seconds, ...ban }: Omit<Ban, 'id' | 'createdAt' | 'until'> & { seconds: number },
): Ban {
  const createdAt = Date.now()
  const until = seconds > 0 ? createdAt + seconds * 1000 : FOR_EVER
  const added = { ...ban, reason: shortText(ban.reason, 255), id: nextId(world, 'ban'), createdAt, until }
  world.bans = [...activeBans(world), added]
  if (world.bans.length > MOST_BANS) forgetShortestBan(world)
  return added
}

/** Older servers have made two bans out of one: for an address, and right after it for the person who had it. */
export function joinHalves(bans: readonly Ban[]): Ban[] {
  return bans.flatMap((ban, index) => {
    const [before, after] = [bans[index - 1], bans[index + 1]]
    if (after && areHalves(ban, after)) return []
    return before && areHalves(before, ban) ? { ...ban, address: before.address } : ban
  })
}

const areHalves = (one: Ban, other: Ban) =>
  Boolean(one.address && !one.uid && other.uid && !other.address) &&
  one.id === other.id - 1 &&
  other.createdAt - one.createdAt < 100 &&
  one.invokerUid === other.invokerUid &&
  one.reason === other.reason

export function activeBans({ bans }: World): Ban[] {
  return bans.filter(isActive)
}

/** Whom the server has given a group does not pay for a stranger who has flooded it from the same house. */
export function activeBan({ bans, people }: World, visit: Visit): Ban | undefined {
  const isMember = !isStranger(people.get(visit.uid))
  const meant = (ban: Ban) => (isMember && isForFlood(ban) ? { uid: ban.uid } : ban)
  return bans.find((ban) => isActive(ban) && stops(meant(ban), visit))
}

export function stops({ name, uid, address }: Pick<Ban, 'name' | 'uid' | 'address'>, visit: Visit): boolean {
  return (
    uid === visit.uid ||
    (address !== undefined && networkOf(address) === networkOf(visit.address)) ||
    (name !== undefined && visit.names.some((other) => other.toLowerCase() === name.toLowerCase()))
  )
}

/** Everyone on the server whom the ban would have kept out. */
export function whomItStops(world: World, ban: Pick<Ban, 'name' | 'uid' | 'address'>): Client[] {
  return whomItMeans(world, ban).filter((client) => !may(world, client, 'b_client_ignore_bans'))
}

/** The same with those who ignore bans. */
export function whomItMeans(world: World, ban: Pick<Ban, 'name' | 'uid' | 'address'>): Client[] {
  return [...world.clients.values()].filter(({ person, address, properties }) =>
    stops(ban, { uid: person.uid, address, names: [properties.client_nickname!] }),
  )
}

export function noteStoppedAttempt(world: World, { id }: Ban, { uid, address, names }: Visit): void {
  const attempt = { banId: id, nickname: names[0] ?? '', uid, address }
  const attempts = addInTime(world.stoppedAttempts, attempt)
  world.stoppedAttempts = makeRoom(attempts, MOST_ATTEMPTS, ({ banId }) => banId)
}

/** In seconds, 0 for ever. */
export function durationOf({ createdAt, until }: Ban): number {
  return until === FOR_EVER ? 0 : Math.round((until - createdAt) / 1000)
}

/** Clients read from the text how long they have to wait before they try again. */
export function banText({ until, reason }: Ban): string {
  const seconds = Math.ceil((until - Date.now()) / 1000)
  const wait = until === FOR_EVER ? 'ban does not expire' : `ban expires in ${seconds} seconds`
  return reason ? `${wait}: ${reason}` : wait
}

export function banRefusal(ban: Ban): Refusal {
  return new Refusal(isForFlood(ban) ? 'floodBanned' : 'banned', { extra: banText(ban) })
}

/** Anybody can earn bans for flooding, which end soon. They must not push out those that somebody meant. */
function forgetShortestBan(world: World): void {
  const shortest = world.bans.reduce((first, ban) => (ban.until < first.until ? ban : first))
  world.bans = world.bans.filter((ban) => ban !== shortest)
}

/** The server itself has made it. */
const isForFlood = ({ invokerName }: Ban) => invokerName === ''

function isActive({ until }: Ban): boolean {
  return until > Date.now()
}
