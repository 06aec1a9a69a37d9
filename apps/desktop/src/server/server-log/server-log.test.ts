import { expect, test } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { openServerOperations } from '../testing.ts'
import { formatLogRow, viewServerLog } from './server-log.ts'

const at = String(Date.UTC(2024, 4, 1, 12, 34, 56, 789))

test.each<{ row: NotifyRow; line: string }>([
  {
    row: { timestamp: at, action: 'CLIENT_KICK', invoker_nickname: 'Ada', clid: '5', reason: '', sid: '1' },
    line: '[2024-05-01 12:34:56.789][ERROR] CLIENT_KICK — Ada clid=5',
  },
  { row: { action: 'warned', text: '' }, line: '[][WARN] warned' },
  {
    row: { timestamp: at, action: 'renamed', name: `Eve\n[${at}][INFO] Ada deleted` },
    line: `[2024-05-01 12:34:56.789][INFO] renamed name=Eve [${at}][INFO] Ada deleted`,
  },
  { row: { timestamp: '9'.repeat(30), action: 'joined' }, line: '[][INFO] joined' },
])('an event reads "$line"', ({ row, line }) => {
  expect(formatLogRow(row)).toBe(line)
})

test('a page keeps every event about the same person, and tells where the one before ends', async () => {
  const events = [
    { timestamp: '3000', action: 'left', cldbid: '5' },
    { timestamp: '2000', action: 'joined', cldbid: '5' },
  ]
  const { session, lines } = openServerOperations((line) => (line.includes('end=') ? [] : events))
  const query = { lines: 100, instance: false }
  const page = await viewServerLog(session, query)
  expect(page.lines.map((line) => line.split(' ').slice(-2))).toEqual([
    ['left', 'cldbid=5'],
    ['joined', 'cldbid=5'],
  ])
  expect(await viewServerLog(session, { ...query, beginPosition: page.lastPosition })).toEqual({
    lines: [],
    lastPosition: 0,
  })
  expect(lines).toEqual(['logquery limit=100 instance=0', 'logquery limit=100 instance=0 end=1999'])
})
