import { isIP } from 'node:net'
import { Refusal } from '../errors.ts'
import { shortText } from './values.ts'
import { type Ban, nextId, type World } from './world.ts'

const MOST_BANS = 10_000
const FOR_EVER = Number.MAX_SAFE_INTEGER

export function addBan(
  world: World,
  { seconds, ...ban }: Pick<Ban, 'uid' | 'address' | 'reason' | 'invokerName'> & { seconds: number },
): Ban {
  const until = seconds > 0 ? Date.now() + seconds * 1000 : FOR_EVER
  const added = { ...ban, reason: shortText(ban.reason, 255), id: nextId(world, 'ban'), until }
  world.bans = [...world.bans.filter(isActive), added].slice(-MOST_BANS)
  return added
}

export function activeBan(world: World, uid: string, address: string): Ban | undefined {
  return world.bans.find((ban) => isActive(ban) && (ban.uid === uid || ban.address === address))
}

/** Clients read from the text how long they have to wait before they try again. */
export function banText({ until, reason }: Ban): string {
  const seconds = Math.ceil((until - Date.now()) / 1000)
  const wait = until === FOR_EVER ? 'ban does not expire' : `ban expires in ${seconds} seconds`
  return reason ? `${wait}: ${reason}` : wait
}

export function banRefusal(ban: Ban): Refusal {
  return new Refusal(ban.invokerName === '' ? 'floodBanned' : 'banned', { extra: banText(ban) })
}

/** On the server's own computer everyone shares one address: a ban of it would shut out its owner. */
export function bannableAddress(address: string): string | undefined {
  return isIP(address) && !isLoopback(address) ? address : undefined
}

export function isLoopback(address: string): boolean {
  return address === '::1' || address === 'localhost' || address.startsWith('127.')
}

function isActive({ until }: Ban): boolean {
  return until > Date.now()
}
