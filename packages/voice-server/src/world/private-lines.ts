import { Refusal } from '../errors.ts'
import { tell } from './notify.ts'
import { leaveMessage } from './offline-messages.ts'
import type { Client, PrivateLine, World } from './world.ts'

// What is said in private stands nowhere else. If it goes to a dead line, it waits for the person.

/** By then a dead line is known as one. */
const KEPT_MS = 130_000
const MOST_KEPT = 50

export function keepLine(partner: Client, line: PrivateLine): void {
  const recent = partner.privateLines.filter(({ at }) => line.at - at < KEPT_MS)
  partner.privateLines = [...recent, line].slice(-MOST_KEPT)
}

/** The lines after its last sign of life. */
export function unheardLines({ link, privateLines }: Client): PrivateLine[] {
  if (!link) return []
  const heardUntil = performance.now() - link.silentMs - link.pingMs
  return privateLines.filter(({ at }) => at > heardUntil)
}

export function tellAgain(client: Client, lines: PrivateLine[]): void {
  for (const { row } of lines) tell([client], 'notifytextmessage', { ...row, target: client.id })
}

/** Whoever has gone without a word finds them when they come back, as messages. */
export function leaveUnheardLines(world: World, client: Client): void {
  for (const { sender, row } of unheardLines(client)) {
    try {
      leaveMessage(world, sender, client.person, { subject: row.msg.slice(0, 60), text: row.msg })
    } catch (error) {
      // There is no room for more.
      if (!(error instanceof Refusal)) throw error
    }
  }
}
