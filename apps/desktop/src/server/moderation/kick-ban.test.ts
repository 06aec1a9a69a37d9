/*
 * Checks kicks and bans against a session whose server answers are made up. The tests compare the
 * command lines that were sent with the events that people read, in German, and with the errors
 * that callers get.
 */
import { expect, test } from 'vitest'
import { openServerOperations, refusal } from '../testing.ts'
import { banClient, kickClient } from './kick-ban.ts'

// Reason 4 is a kick from the channel and 5 one from the server, each with its own texts. The last
// row is an error without a server id, which must come through unchanged.
test.each([
  { reasonId: 4 as const, error: undefined, says: '„Ada“ aus Channel gekickt' },
  { reasonId: 5 as const, error: undefined, says: '„Ada“ vom Server gekickt' },
  {
    reasonId: 4 as const,
    error: refusal(2568, 'insufficient'),
    says: 'Keine Berechtigung, „Ada“ aus dem Channel zu kicken.',
  },
  {
    reasonId: 5 as const,
    error: refusal(2568, 'insufficient'),
    says: 'Keine Berechtigung, „Ada“ vom Server zu kicken.',
  },
  { reasonId: 5 as const, error: refusal(512, 'invalid'), says: 'Client „Ada“ ist nicht mehr verbunden.' },
  { reasonId: 5 as const, error: refusal(1, ' broken '), says: 'Kick fehlgeschlagen (1): broken' },
  { reasonId: 5 as const, error: new Error('Command timeout: x'), says: 'Command timeout: x' },
])('a kick ends with: $says', async ({ reasonId, error, says }) => {
  const { session, lines, log, addClients } = openServerOperations(() => error ?? [])
  addClients({ clid: '5', client_nickname: 'Ada' })
  const kicking = kickClient(session, 5, reasonId, 'x'.repeat(300))
  if (error) await expect(kicking).rejects.toMatchObject({ message: says })
  // Waits for the end in both cases; the rejection was already checked above.
  await kicking.catch(() => {})
  expect(log).toEqual(error ? [] : [says])
  // Of the 300 characters given, 255 are sent.
  expect(lines).toEqual([`clientkick clid=5 reasonid=${reasonId} reasonmsg=${'x'.repeat(255)}`])
})

test('a ban names the identity, so that it holds for the next visit', async () => {
  const { session, lines, addClients } = openServerOperations()
  // Client 6 has no identity, so its ban must fail before a command goes out, and one line
  // remains.
  addClients({ clid: '5', client_unique_identifier: 'ada=' }, { clid: '6' })
  await banClient(session, 5, 'spam', 60)
  await expect(banClient(session, 6)).rejects.toThrow('Client-UID unbekannt — Ban nicht möglich')
  expect(lines).toEqual(['banclient uid=ada= banreason=spam time=60'])
})
