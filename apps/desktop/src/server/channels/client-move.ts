import { clientMoveCommand } from '../../protocol/commands.ts'
import { isCommandTimeoutError } from '../../protocol/errors.ts'
import { notePassword } from '../../protocol/given-passwords.ts'
import { hashPassword } from '../../protocol/passwords.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'

const ownMoveOf = keptForConnection((): { answer?: Promise<void> } => ({}))

/** While people are on their way into a channel: ends when the server has said whether they get in. */
export const ownMove = (session: Session): Promise<void> | undefined => ownMoveOf(session).answer

/** Asks the server to put a client into a channel. */
export async function sendClientMove(
  session: Session,
  clientId: number,
  channelId: bigint,
  password?: string,
): Promise<void> {
  const { service } = session
  const client = service.requireConnectedClient()
  notePassword(password)
  const moving = clientMoveCommand(client, clientId, channelId, hashPassword(password))
  const own = clientId === service.ownClientId() ? ownMoveOf(session) : {}
  const answer = moving.catch(() => {})
  own.answer = answer
  try {
    await moving
  } catch (error) {
    // Moves are quick. One without an answer may mean that no command gets through any more.
    if (isCommandTimeoutError(error)) service.noteControlCommandTimeout('clientmove')
    throw error
  } finally {
    if (own.answer === answer) own.answer = undefined
  }
}
