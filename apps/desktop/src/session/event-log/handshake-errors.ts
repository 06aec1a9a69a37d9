import { type ConnectError, forumRejection } from '../../protocol/connect-errors.ts'
import type { ServerError } from '../../protocol/pending-commands.ts'

/** What a server adds to the refusal of a forum identity, in words that help its owner. */
const FORUM_HINTS = new Map([
  [0, ''],
  [4098, ' (Forum-Auth auf diesem Server nicht unterstützt / anderer Forum-Key)'],
  [4099, ' (Signaturprüfung fehlgeschlagen — Server-Key ≠ Brondal-Forum-Key?)'],
  [4096, ' (ungültiger Handshake)'],
])

/** Why the server does not let us in; undefined for an error that is about something else. */
export function handshakeError(error: ServerError, withForumIdentity: boolean): ConnectError | undefined {
  const { id, message } = error
  const is = (itsId: number, itsText: string) => id === itsId || message.toLowerCase().includes(itsText)
  const isOutdated = is(4100, 'outdated')
  const isTooEarly = is(518, 'not logged in')
  const isProof = is(4099, 'identity proof')
  const isHandshake = is(4096, 'invalid handshake')
  if (!isOutdated && !isTooEarly && !isProof && !isHandshake && id !== 4098) return undefined

  // The forum login has ended, which says nothing against forum identities.
  if (isOutdated) return new Error('Forum-Identität abgelaufen. Bitte erneut im Forum einloggen.')
  if (withForumIdentity && !isTooEarly) {
    const hint = FORUM_HINTS.get(id) ?? ` (id=${id})`
    return forumRejection(`Server akzeptiert die Forum-Identität nicht${hint}`)
  }
  const reason = message && `: ${message}`
  if (isProof) return new Error(`Identitätsnachweis fehlgeschlagen${reason}`)
  if (isTooEarly && !isHandshake) {
    return new Error('Handshake unvollständig (clientinit zu früh). Bitte erneut verbinden.')
  }
  return new Error(`Handshake fehlgeschlagen${reason || (isHandshake ? '' : ` (id=${id})`)}`)
}
