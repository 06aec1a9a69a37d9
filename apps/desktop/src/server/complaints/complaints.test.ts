/*
 * Checks how complaints are listed when names are absent and when the server has none, with
 * prepared answers handed out one per command.
 */
import { expect, test } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { openServerOperations, refusal } from '../testing.ts'
import { listComplaints } from './complaints.ts'

test('complaints name everybody, also whom the server has forgotten', async () => {
  const answers: (NotifyRow[] | Error)[] = [
    [
      { tcldbid: '7', tname: 'Cara', fcldbid: '2', fname: '', message: 'Too loud', timestamp: '1700000000' },
      { tcldbid: '8', fcldbid: '2', fname: 'Ada', message: 'Spam', timestamp: '1700000001' },
    ],
    refusal(1281, 'database empty result set'),
  ]
  // Each command takes the next answer, so the order of the calls below matters.
  const { session, lines } = openServerOperations(() => answers.shift()!)
  const [cara, unknown] = await listComplaints(session)
  expect(cara).toEqual({
    ...{ targetDatabaseId: 7, targetName: 'Cara', fromDatabaseId: 2, fromName: '' },
    ...{ message: 'Too loud', timestamp: 1_700_000_000 },
  })
  // An absent name becomes the word for unknown, while the empty fromName of the first complaint
  // stays empty.
  expect(unknown).toMatchObject({ targetName: 'Unbekannt', fromName: 'Ada' })
  // The refusal for an empty result ends as an empty list and not as a rejection.
  expect(await listComplaints(session, 9)).toEqual([])
  expect(lines).toEqual(['complainlist', 'complainlist tcldbid=9'])
})
