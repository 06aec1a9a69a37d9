import { Refusal } from '../errors.ts'
import { leaveMessage } from './offline-messages.ts'
import type { Client, Unheard, World } from './world.ts'

// What is said to one person alone, or done with them, stands nowhere else. If their line is dead, it waits for them.

const MOST_KEPT = 500

export function keepUntilHeard(client: Client, word: Omit<Unheard, 'at'>): void {
  client.unheard = [...unheardBy(client), { ...word, at: performance.now() }].slice(-MOST_KEPT)
  client.link?.ask()
}

export function tellAgain(back: Client, ghost: Client): void {
  for (const { again } of unheardBy(ghost)) again?.(back)
  ghost.unheard = []
}

/** Whoever has gone without a word finds it when they come back, as messages. */
export function leaveUnheard(world: World, client: Client): void {
  for (const { sender, text } of unheardBy(client)) {
    if (!text) continue
    try {
      leaveMessage(world, sender, client.person, { subject: text.slice(0, 60), text })
    } catch (error) {
      // There is no room for more.
      if (!(error instanceof Refusal)) throw error
    }
  }
  client.unheard = []
}

const unheardBy = ({ link, unheard }: Client) => (link ? unheard.filter(({ at }) => at > link.readUntil) : [])
