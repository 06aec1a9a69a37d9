import { errorMessage } from './errors.ts'
import type { ServerError } from './pending-commands.ts'

/** Why a connect failed, with what the caller can do about it. */
export type ConnectError = Error & {
  /** The server's error id. */
  id?: number
  /** The level that the identity needs before this server lets it in. */
  requiredSecurityLevel?: number
  /** The server does not accept the forum identity: another one may still work. */
  forumHandshakeRejected?: boolean
}

export function forumRejection(message: string): ConnectError {
  return Object.assign(new Error(message), { forumHandshakeRejected: true })
}

export function handshakeFailure(error: unknown): ConnectError {
  const failure: ConnectError = new Error(`Handshake fehlgeschlagen: ${errorMessage(error)}`)
  if ((error as ConnectError).forumHandshakeRejected) failure.forumHandshakeRejected = true
  return failure
}

/** What an error reply that belongs to no command means while the client still joins. */
export function connectRefusal(error: ServerError): ConnectError {
  const { id, message, extraMessage } = error
  if (id === 519) return identityRefusal(extraMessage)
  if (id === 521) return Object.assign(new Error(tooManyClients(extraMessage.toLowerCase())), { id })
  const extra = extraMessage && ` (${extraMessage})`
  return Object.assign(new Error(message ? message + extra : `Serverfehler ${id}`), { id })
}

function identityRefusal(extraMessage: string): ConnectError {
  const requiredSecurityLevel = /^\d+$/.test(extraMessage) ? Number(extraMessage) : 0
  if (!requiredSecurityLevel) {
    return Object.assign(new Error('Server konnte die Identität nicht validieren'), { id: 519 })
  }
  const text = `Server verlangt Identitäts-Sicherheitslevel ${requiredSecurityLevel}`
  return Object.assign(new Error(text), { id: 519, requiredSecurityLevel })
}

function tooManyClients(extraMessage: string): string {
  if (extraMessage.includes('uid')) {
    return 'Server lehnt die Verbindung ab: diese Identität ist bereits verbunden. Trenne die andere Sitzung oder warte kurz und versuche es erneut.'
  }
  return extraMessage.includes('hwid')
    ? 'Server lehnt die Verbindung ab: zu viele Clients von dieser Hardware-ID (max clones)'
    : 'Server lehnt die Verbindung ab: zu viele parallele Verbindungen (max clones)'
}
