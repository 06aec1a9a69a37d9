import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { Failure } from '../i18n/failure.ts'
import { failureInWordsOfOthers } from '../i18n/log-words.ts'
import { errorMessage, isCommandTimeoutError } from './errors.ts'
import { type ServerError, serverFailure } from './server-errors.ts'

/** Why a connect failed: in words for people, and for the program with what it can do about it. */
export type ConnectError = Error & {
  /** The server's error id, and what the server adds to it. */
  id?: number
  extraMsg?: string
  /** The level that the identity needs before this server lets it in. */
  requiredSecurityLevel?: number
  /** The server does not accept the forum identity: another one may still work. */
  forumHandshakeRejected?: boolean
}

/** By the server's error id; 0 when there is none. */
const FORUM_REFUSALS: Record<number, TextKey> = {
  0: 'forumRefusal.plain',
  4096: 'forumRefusal.handshake',
  4098: 'forumRefusal.unsupported',
  4099: 'forumRefusal.proof',
  4100: 'forumRefusal.expired',
}

/** The text helps the owner of the forum identity to find out what is wrong with it. */
export function forumRefusal(id: number, key = FORUM_REFUSALS[id] ?? 'forumRefusal.other'): ConnectError {
  return Object.assign(new Failure(key, { id }), { forumHandshakeRejected: true })
}

export function handshakeFailure(error: unknown): ConnectError {
  if ((error as ConnectError).forumHandshakeRejected) return error as ConnectError
  if (isCommandTimeoutError(error)) return new Failure('connectFailure.timeout')
  return new Failure('connectFailure.handshake', { reason: `: ${errorMessage(error)}` }, { cause: error })
}

/** What an error reply that belongs to no command means while the client still joins. */
export function connectRefusal(error: ServerError): ConnectError {
  const { id, extraMessage: extraMsg } = error
  return Object.assign(refusalOf(error), { id, ...(extraMsg && { extraMsg }) })
}

function refusalOf(error: ServerError): ConnectError {
  const { id, message, extraMessage } = error
  if (id === 519) return identityRefusal(extraMessage)
  if (id === 521) return new Failure(tooManyClones(extraMessage.toLowerCase()))
  const words = extraMessage ? `${message} (${extraMessage})` : message
  if (message) return failureInWordsOfOthers(words, 'serverError', { id })
  return serverFailure(error) ?? new Failure('serverError.other', { id })
}

function identityRefusal(extraMessage: string): ConnectError {
  const requiredSecurityLevel = /^\d+$/.test(extraMessage) ? Number(extraMessage) : 0
  if (!requiredSecurityLevel) return new Failure('connectFailure.identityRefused')
  const refusal = new Failure('connectFailure.levelNeeded', { level: requiredSecurityLevel })
  return Object.assign(refusal, { requiredSecurityLevel })
}

function tooManyClones(extraMessage: string): TextKey {
  if (extraMessage.includes('uid')) return 'connectFailure.alreadyConnected'
  return extraMessage.includes('hwid') ? 'connectFailure.tooManyFromHardware' : 'connectFailure.tooManyClones'
}
