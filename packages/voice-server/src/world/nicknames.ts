import { lookOf } from '@brondal/serving/look-alikes.ts'
import { Refusal } from '../errors.ts'
import { activeBan } from './bans.ts'
import { may } from './permissions.ts'
import { shortText } from './values.ts'
import type { Client, World } from './world.ts'

/** After these a name can run backwards, and then it looks like another one. */
const TURNING_SIGNS = /[\u202a-\u202e\u2066-\u2069]/g

/** The name that somebody brings along. Whoever has none that can be seen gets one. */
export function readNickname(text: string | undefined): string {
  const nickname = shortText(text, 30).replace(TURNING_SIGNS, '').trim()
  return lookOf(nickname) ? nickname : 'Client'
}

/** The wanted name, with a number behind it if somebody has one that looks like it. */
export function freeNickname(world: World, wanted: string): string {
  const taken = new Set([...world.clients.values()].map(lookOfClient))
  let nickname = wanted
  for (let number = 1; taken.has(lookOf(nickname)); number += 1) nickname = `${wanted.slice(0, 27)}${number}`
  return nickname
}

/** Whether this client may give the name to somebody: to itself, or to a music bot. */
export function mustBeFreeNickname(world: World, client: Client, renamed: Client, nickname: string): void {
  const visit = { uid: client.person.uid, address: client.address, names: [nickname] }
  const isBanned = activeBan(world, visit) && !may(world, client, 'b_client_ignore_bans')
  const look = lookOf(nickname)
  if (look === '' || nickname.search(TURNING_SIGNS) >= 0 || isBanned) {
    throw new Refusal('invalidParameter', { extra: 'client_nickname' })
  }
  for (const other of world.clients.values()) {
    if (other !== renamed && lookOfClient(other) === look) throw new Refusal('nicknameInUse')
  }
}

/** Whoever comes is compared with everybody who is there. */
const looks = new WeakMap<Client, { nickname: string; look: string }>()

function lookOfClient(client: Client): string {
  const { client_nickname: nickname = '' } = client.properties
  const known = looks.get(client)
  if (known?.nickname === nickname) return known.look
  const look = lookOf(nickname)
  looks.set(client, { nickname, look })
  return look
}
