import { Failure } from '../../i18n/failure.ts'
import { type ConnectError, forumRefusal } from '../../protocol/connect-errors.ts'
import type { ServerError } from '../../protocol/server-errors.ts'

/** Why the server does not let us in; undefined for an error that is about something else. */
export function handshakeError(error: ServerError, withForumIdentity: boolean): ConnectError | undefined {
  const { id, message } = error
  const is = (itsId: number, itsText: string) => id === itsId || message.toLowerCase().includes(itsText)
  const isOutdated = is(4100, 'outdated')
  const isTooEarly = is(518, 'not logged in')
  const isProof = is(4099, 'identity proof')
  const isHandshake = is(4096, 'invalid handshake')
  if (!isOutdated && !isTooEarly && !isProof && !isHandshake && id !== 4098) return undefined

  if (withForumIdentity && !isTooEarly) return forumRefusal(isOutdated ? 4100 : id)
  if (isOutdated) return new Failure('forumRefusal.expired')
  const reason = message && `: ${message}`
  if (isProof) return new Failure('connectFailure.proof', { reason })
  if (isTooEarly && !isHandshake) return new Failure('connectFailure.tooEarly')
  return new Failure('connectFailure.handshake', { reason: reason || (isHandshake ? '' : ` (id=${id})`) })
}
