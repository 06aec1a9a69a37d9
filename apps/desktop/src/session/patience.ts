import { setTimeout as delay } from 'node:timers/promises'
import type { NativeProtocolClient } from '../protocol/client.ts'
import { commandErrorId } from '../protocol/errors.ts'
import { keptForConnection } from './kept.ts'
import type { Session } from './session.ts'

const FLOODING = 524
const ASK_AGAIN_AFTER_MS = 1_000
const MOST_TRIES = 60
const MORE_REST_MS = 50

/** How long to rest before each question on this connection. */
const restOf = keptForConnection(() => ({ ms: 0 }))

/**
 * People drop a hundred files at once, and what has waited behind a dead line goes all at once, too. Servers refuse
 * whoever asks for so much, before they ban them. So what is refused for that alone is asked for again, until there is
 * room for it. From then on it goes more slowly: people want to chat meanwhile, and the server counts that, too.
 */
export async function askPatiently<Answer>(
  session: Session,
  ask: (client: NativeProtocolClient) => Promise<Answer>,
): Promise<Answer> {
  const rest = restOf(session)
  for (let tries = 1; ; tries++) {
    if (rest.ms > 0) await delay(rest.ms)
    try {
      return await ask(session.service.requireConnectedClient())
    } catch (error) {
      if (commandErrorId(error) !== FLOODING || tries === MOST_TRIES) throw error
    }
    rest.ms += MORE_REST_MS
    await delay(ASK_AGAIN_AFTER_MS)
  }
}
