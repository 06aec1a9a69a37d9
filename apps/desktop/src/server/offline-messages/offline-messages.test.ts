/*
 * Runs the listing and reading of offline messages against a scripted server that answers each
 * command line by its text. The test lists first and then reads in the same session, so it also
 * shows that names found for the list are not asked for again. What went out is checked in order
 * through `lines`.
 */
import { expect, test } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { openServerOperations, refusal } from '../testing.ts'
import { getOfflineMessage, listOfflineMessages } from './offline-messages.ts'

function answer(line: string): NotifyRow[] | Error {
  if (line === 'messagelist')
    return [
      { msgid: '1', cluid: 'ada=', subject: 'Tea', timestamp: '1700000000', flag_read: '0' },
      { msgid: '2', cluid: 'gone=', subject: 'Bye', timestamp: '1700000001', flag_read: '1' },
      { msgid: '3', cluid: 'ada=', subject: 'Cake', timestamp: '1700000002', flag_read: '0' },
    ]
  if (line === 'clientgetnamefromuid cluid=ada=') return [{ cluid: 'ada=', name: 'Ada' }]
  if (line === 'messageget msgid=1') return [{ msgid: '1', cluid: 'ada=', subject: 'Tea', message: 'At 4?' }]
  // Message 9 gets this refusal, which has to reach the caller as the failure for a missing
  // message.
  if (line.startsWith('messageget')) return refusal(1281, 'database empty result set')
  return refusal(line.startsWith('messageupdateflag') ? 1283 : 512, 'refused')
}

test('the list names each sender, and asks for a name once', async () => {
  const { session, lines } = openServerOperations(answer)
  expect(await listOfflineMessages(session)).toMatchObject([
    { id: '1', senderName: 'Ada', read: false },
    { id: '2', senderName: 'gone=', read: true },
    { id: '3', senderName: 'Ada', subject: 'Cake' },
  ])
  // Index 0 is `messagelist` itself. Three rows with two different senders make two questions, and
  // the refused one leaves `gone=` as its own name.
  expect(lines.slice(1)).toEqual(['clientgetnamefromuid cluid=ada=', 'clientgetnamefromuid cluid=gone='])

  // Somebody has read it before, in another place.
  expect(await getOfflineMessage(session, '1')).toMatchObject({
    senderName: 'Ada',
    message: 'At 4?',
    read: true,
  })
  // No third name question comes between: `ada=` is still known to the session.
  expect(lines.slice(3)).toEqual(['messageget msgid=1', 'messageupdateflag msgid=1 flag=1'])
  await expect(getOfflineMessage(session, '9')).rejects.toThrow('Offline-Nachricht nicht gefunden')
})
