import { Refusal } from '../errors.ts'
import { activeBan } from './bans.ts'
import { may } from './permissions.ts'
import type { Client, World } from './world.ts'

/** The wanted name, with a number behind it if somebody has it already. */
export function freeNickname(world: World, wanted: string): string {
  const taken = new Set([...world.clients.values()].map(({ properties }) => properties.client_nickname))
  let nickname = wanted
  for (let number = 1; taken.has(nickname); number += 1) nickname = `${wanted.slice(0, 27)}${number}`
  return nickname
}

/** Whether this client may use the name, for itself or for a music bot. */
export function mustBeFreeNickname(world: World, client: Client, nickname: string): void {
  const visit = { uid: client.person.uid, address: client.address, names: [nickname] }
  const isBanned = activeBan(world, visit) && !may(world, client, 'b_client_ignore_bans')
  if (nickname === '' || isBanned) throw new Refusal('invalidParameter', { extra: 'client_nickname' })
  for (const { properties } of world.clients.values()) {
    if (properties.client_nickname === nickname) throw new Refusal('nicknameInUse')
  }
}
