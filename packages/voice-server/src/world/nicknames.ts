import { lookOf, lookOfBearer, mistakenFor } from '@brondal/serving/look-alikes.ts'
import { ownText } from '@brondal/shared/own-text.ts'
import { Refusal } from '../errors.ts'
import type { Person } from '../records/person.ts'
import { activeBan } from './bans.ts'
import { may } from './permissions.ts'
import type { Client, World } from './world.ts'

const MOST_CHARACTERS = 30
const MOST_KEPT = 10
/** After these a name can run backwards, and then it looks like another one. */
const TURNING_SIGNS = /[\u202a-\u202e\u2066-\u2069]/g
export const withoutTurns = (name: string): string => name.replace(TURNING_SIGNS, '')
/** What people see as one: a letter with its accents and vowels, or an emoji. */
const SIGNS = new Intl.Segmenter()

/** Behind a gap or a new line, the end of a name is out of view, or looks like that of somebody else. */
export function readNickname(text = ''): string {
  const name = withoutTurns(text).replace(/[\s\x85\u115f\u1160\u2800\u3164\uffa0]+/g, ' ')
  return ownText(shortName(name.trim(), MOST_CHARACTERS).trim())
}

/** Half a sign would be another one, or none. */
function shortName(name: string, mostCharacters: number): string {
  const start = name.slice(0, mostCharacters + 1)
  return start.slice(0, SIGNS.segment(start).containing(mostCharacters)?.index)
}

/** The wanted name, or one for somebody whose own cannot be seen. Behind it stands a number if another looks like it. */
export function freeNickname(world: World, wanted: string): string {
  const taken = new Set([...world.clients.values()].map(lookOfClient))
  const name = lookOf(wanted) ? wanted : 'Client'
  let nickname = name
  for (let number = 1; taken.has(lookOf(nickname)); number += 1)
    nickname = `${shortName(name, MOST_CHARACTERS - 3)}${number}`
  return nickname
}

/** Whether this client may give the name to somebody: to itself, or to a music bot. */
export function mustBeFreeNickname(world: World, client: Client, renamed: Client, nickname: string): void {
  const visit = { uid: client.person.uid, address: client.address, names: [nickname] }
  const isBanned = activeBan(world, visit) && !may(world, client, 'b_client_ignore_bans')
  const look = lookOf(nickname)
  if (look === '' || isBanned) throw new Refusal('invalidParameter', { extra: 'client_nickname' })
  for (const other of world.clients.values()) {
    if (other !== renamed && lookOfClient(other) === look) throw new Refusal('nicknameInUse')
  }
  mustNotBeMistaken(world, renamed.person, nickname)
}

/**
 * With letters that hardly anybody knows, a name can be read as that of somebody else, whether they are here or come back
 * later. Whoever has had it before them keeps it, also if they have called themselves something else since.
 */
export function mustNotBeMistaken(world: World, person: Person, nickname: string): void {
  const fits = mistakenFor(lookOf(nickname))
  if (!fits) return
  const own = [person.nickname, ...(person.rareNicknames ?? [])]
  const isTaken = () =>
    world.clients.values().some((client) => client.person !== person && fits(lookOfClient(client))) ||
    world.people.values().some((other) => other !== person && fits(lookOfBearer(other, other.nickname)))
  if (!own.includes(nickname) && isTaken()) throw new Refusal('nicknameMistakable')
  person.rareNicknames = [...new Set([nickname, ...own])].slice(0, MOST_KEPT)
}

const lookOfClient = (client: Client) => lookOfBearer(client, client.properties.client_nickname ?? '')
