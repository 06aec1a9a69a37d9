/*
 * Checks moving, kicking and banning through the service of a test session whose server is a
 * callback. The recorded lines show which commands went out and in what order, and the log shows
 * what the user is told. Refusals are played by returning an error from the callback, which the
 * operation then has to pass on or translate.
 */
import { expect, test, vi } from 'vitest'
import type { LastConnectParams } from '../../session/model.ts'
import { openServerOperations, refusal } from '../testing.ts'

// From 3, 3, 0 and 5 the repeat and the zero are dropped, which leaves two moves and one sound
// window. A single move opens none. When 4 is refused, 5 is not tried any more, yet the window is
// still closed.
test.each([
  { ids: [3, 3, 0, 5], moved: [3, 5], windows: 1 },
  { ids: [3, 3, 0], moved: [3], windows: 0 },
  { ids: [3, 4, 5], moved: [3, 4], windows: 1 },
])('moving the clients $ids moves $moved', async ({ ids, moved, windows }) => {
  // The space after the 4 ties the match to the clid, which has another value behind it. A cid at
  // the end of the line would not match.
  const { service, lines } = openServerOperations((line) =>
    line.includes('=4 ') ? refusal(512, 'gone') : [],
  )
  const opened = vi.spyOn(service, 'beginBulkClientMoveSound')
  const closed = vi.spyOn(service, 'scheduleBulkMoveSoundFlush')
  const moving = service.moveClients(ids, 'ch-7')
  await (ids.includes(4) ? expect(moving).rejects.toThrow('gone') : moving)
  expect(lines).toEqual(moved.map((id) => `clientmove clid=${id} cid=7`))
  expect([opened.mock.calls.length, closed.mock.calls.length]).toEqual([windows, windows])
})

test('the password of a channel is remembered only when the own client moves', async () => {
  const { service, model } = openServerOperations()
  model.lastConnectParams = {} as LastConnectParams
  await service.moveClient(5, 'ch-7', 'secret')
  expect(model.lastConnectParams.channelPassword).toBeUndefined()
  // Client 1 is the session's own client here, so this move stores the password, while the same
  // move of client 5 left nothing behind.
  await service.moveClient(1, 'ch-7', 'secret')
  expect(model.lastConnectParams.channelPassword).toEqual({ channelId: 7n, password: 'secret' })
  // A tree id without the ch- prefix is no channel, and the move is rejected.
  await expect(service.moveClient(5, 'lobby')).rejects.toThrow('Ungültiger Channel')
})

// The ids 2568 and 512 have texts of their own, any other server error shows its id and trimmed
// text, and an error without an id passes through unchanged.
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
  const { service, lines, log, addClients } = openServerOperations(() => error ?? [])
  addClients({ clid: '5', client_nickname: 'Ada' })
  const kicking = service.kickClient(5, reasonId, 'x'.repeat(300))
  if (error) await expect(kicking).rejects.toThrow(new Error(says))
  // Waits for a kick that succeeds as well. For a refused one, the rejection has been checked
  // already.
  await kicking.catch(() => {})
  expect(log).toEqual(error ? [] : [says])
  // The reason of 300 characters goes out as 255, and the command is sent whether or not it is
  // refused afterwards.
  expect(lines).toEqual([`clientkick clid=5 reasonid=${reasonId} reasonmsg=${'x'.repeat(255)}`])
})

test('a ban names the identity, so that it holds for the next visit', async () => {
  const { service, lines, addClients } = openServerOperations()
  addClients({ clid: '5', client_unique_identifier: 'ada=' }, { clid: '6' })
  await service.banClient(5, 'spam', 60)
  await expect(service.banClient(6)).rejects.toThrow('Client-UID unbekannt — Ban nicht möglich')
  // Client 6 has no unique id, so its ban fails before a command is built and only the first one
  // shows up.
  expect(lines).toEqual(['banclient uid=ada= banreason=spam time=60'])
})
