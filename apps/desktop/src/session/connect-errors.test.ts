/*
 * Checks which words a failed connect ends up with, and when it counts as a refusal of the forum
 * identity.
 */
import { expect, test } from 'vitest'
import { describeConnectFailure } from './connect-errors.ts'

const REFUSED = 'Server akzeptiert die Forum-Identität nicht'
const TIMED_OUT = 'Verbindung abgebrochen (Timeout). Server antwortet nicht oder Handshake fehlgeschlagen.'

// The same message is a refusal only if a forum identity was used. An expired identity keeps its
// own words.
test.each([
  { message: 'Handshake fehlgeschlagen: denied', withForum: true, told: REFUSED, isRejection: true },
  { message: 'Handshake fehlgeschlagen: denied', withForum: false, told: 'Handshake fehlgeschlagen: denied' },
  { message: 'Forum-Identität abgelaufen.', withForum: true, told: 'Forum-Identität abgelaufen.' },
  // A server that is not there says nothing about the identity.
  { message: 'aborted due to timeout (UDP handshake)', withForum: true, told: TIMED_OUT },
])('"$message", with a forum identity: $withForum', ({ message, withForum, told, isRejection }) => {
  const error = Object.assign(new Error(message), { requiredSecurityLevel: 23 })
  const failure = describeConnectFailure(error, withForum)
  expect(failure).toMatchObject({ message: told, requiredSecurityLevel: 23 })
  // Rows without isRejection expect undefined: the field is left off, not set to false.
  expect(failure.forumHandshakeRejected).toBe(isRejection)
})
