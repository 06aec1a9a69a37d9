import type { Client } from './world.ts'

const MUSIC_BOT = '4'

export function isBot({ properties }: Client): boolean {
  return properties.client_type === MUSIC_BOT
}

/** How many of them are people: music bots take nobody's place. */
export function countPeople(clients: Iterable<Client>): number {
  let count = 0
  for (const client of clients) if (!isBot(client)) count += 1
  return count
}
