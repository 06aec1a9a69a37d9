import { clientMoveCommand } from '../../protocol/commands.ts'
import { isCommandTimeoutError } from '../../protocol/errors.ts'
import { hashPassword } from '../../protocol/passwords.ts'
import type { Session } from '../../session/session.ts'

/** Asks the server to put a client into a channel. */
export async function sendClientMove(
  { service }: Session,
  clientId: number,
  channelId: bigint,
  password?: string,
): Promise<void> {
  const client = service.requireConnectedClient()
  try {
    await clientMoveCommand(client, clientId, channelId, hashPassword(password))
  } catch (error) {
    // Moves are quick. One without an answer may mean that no command gets through any more.
    if (isCommandTimeoutError(error)) service.noteControlCommandTimeout('clientmove')
    throw error
  }
}
