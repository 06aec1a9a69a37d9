import { setTimeout as delay } from 'node:timers/promises'
import type { Row } from '@brondal/voice-link/command-text.ts'
import { removeWhenAbandoned } from '../world/channel-lifetime.ts'
import { Reason } from '../world/client-rows.ts'
import { takeAway } from '../world/clients.ts'
import type { Client, World } from '../world/world.ts'
import type { Visitor } from './handshake.ts'

// Whoever gets another address comes back before the server knows that the old connection is dead. Nobody sees them
// twice: they take their own place again.

/** So long nobody who is there gives no sign of life. */
const SILENT_MS = 2000
/** The program that is coming back has just got through, and would answer as fast on its other connections. */
const SILENT_BESIDE_ITSELF_MS = 500
const LOOK_EVERY_MS = 20
/** Nobody waits longer to come in. A program that comes back by itself gives up after ten seconds. */
const ANSWERS_WITHIN_MS = 5000

/** Connections of the same proven person on which nobody answers. */
export async function findGhosts(world: World, { identity }: Visitor, { hwid }: Row): Promise<Client[]> {
  if (!identity || identity.by === 'name') return []
  const others = [...world.clients.values()].filter(({ person }) => person.uid === identity.uid)
  const areGone = await Promise.all(
    others.map((other) =>
      isGone(world, other, hwid && hwid === other.hwid ? SILENT_BESIDE_ITSELF_MS : SILENT_MS),
    ),
  )
  return others.filter((_, at) => areGone[at])
}

async function isGone(world: World, client: Client, silentMs: number): Promise<boolean> {
  const { link } = client
  if (!link) return false
  const askedAt = performance.now()
  link.ask()
  // What came while this computer stood still is read only after the next look.
  for (let waitedMs = LOOK_EVERY_MS; waitedMs < ANSWERS_WITHIN_MS; waitedMs += LOOK_EVERY_MS) {
    await delay(LOOK_EVERY_MS)
    if (link.readUntil >= askedAt) return false
    if (!world.clients.has(client.id)) return true
    // What was said before the line was lost may come only now. Or the line is busy, and the answer takes its time.
    const hasSpoken = link.silentMs < performance.now() - askedAt
    const isLate = waitedMs > SILENT_BESIDE_ITSELF_MS + 2 * link.pingMs
    if (isLate && link.silentMs > (hasSpoken ? SILENT_MS : silentMs)) return true
  }
  return false
}

/**
 * Ends them, so that their places, nicknames and rooms are free for whoever enters now. A channel that lasts only while
 * somebody is there waits for that.
 */
export function enterForGhosts<Entered>(world: World, ghosts: Client[], enter: () => Entered): Entered {
  const left = ghosts.filter((ghost) => takeAway(world, ghost, { reason: Reason.timeout }))
  try {
    return enter()
  } finally {
    for (const { channel } of left) removeWhenAbandoned(world, channel)
  }
}
