import type { ConnectError } from '../protocol/connect-errors.ts'

/** A newer connect, or the wish to disconnect, took the place of this one. Nothing went wrong. */
export class VoipConnectAbortedError extends Error {
  constructor() {
    super('Verbindung abgebrochen')
  }
}

/** A failed connect in the words that people and the registry get. */
export function describeConnectFailure(error: ConnectError, withForumIdentity: boolean): ConnectError {
  const { message, requiredSecurityLevel } = error
  const forumHandshakeRejected =
    error.forumHandshakeRejected ||
    (withForumIdentity &&
      /Forum-Identität(?! abgelaufen)|Forum-Anmeldung|Identitätsnachweis fehlgeschlagen|Handshake fehlgeschlagen/i.test(
        message,
      ))
  const text = forumHandshakeRejected
    ? 'Server akzeptiert die Forum-Identität nicht'
    : /aborted due to timeout|UDP handshake/i.test(message)
      ? 'Verbindung abgebrochen (Timeout). Server antwortet nicht oder Handshake fehlgeschlagen.'
      : message
  return Object.assign(
    new Error(text),
    forumHandshakeRejected && { forumHandshakeRejected },
    requiredSecurityLevel && { requiredSecurityLevel },
  )
}
