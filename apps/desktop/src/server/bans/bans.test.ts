import { expect, test } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { openServerOperations, refusal } from '../testing.ts'
import { addBan, editBan, listBans } from './bans.ts'

test('bans are read from all names that servers give their fields', async () => {
  const { session } = openServerOperations((): NotifyRow[] => [
    { banid: '0', ip: '10.0.0.1', created: '1700000000', duration: '60', reason: 'spam', name: '' },
    { ban_id: '5', uid: 'eve=', lastnickname: 'Eve', banreason: 'rude', time: '0', invokername: 'Ada' },
    { name: 'no id' },
  ])
  expect(await listBans(session)).toEqual([
    { banId: 0, ip: '10.0.0.1', created: 1_700_000_000, durationSeconds: 60, reason: 'spam' },
    { banId: 5, uid: 'eve=', lastNickname: 'Eve', durationSeconds: 0, reason: 'rude', invokerName: 'Ada' },
  ])
})

test.each([
  { ban: { ip: ' 10.0.0.1 ', reason: ' ', durationSeconds: 90.7 }, line: 'banadd ip=10.0.0.1 time=90' },
  {
    ban: { name: 'Eve', uid: 'eve=', reason: 'spam', durationSeconds: -1 },
    line: 'banadd name=Eve uid=eve= banreason=spam time=0',
  },
  { ban: { ip: ' ', reason: 'spam', durationSeconds: 0 }, line: undefined },
])('a new ban goes out as $line', async ({ ban, line }) => {
  const { session, lines } = openServerOperations()
  const adding = addBan(session, ban)
  await (line ? adding : expect(adding).rejects.toThrow('Ban benötigt Name, Unique ID oder IP'))
  expect(lines).toEqual(line ? [line] : [])
})

test.each([
  { when: 'the new ban stands beside it', after: ['7', '12'], log: ['Ban hinzugefügt', 'Ban #7 entfernt'] },
  { when: 'no new ban came about', after: ['7'], log: ['Ban hinzugefügt'] },
  { when: 'somebody else has removed it', after: ['12'], log: ['Ban hinzugefügt'] },
  {
    when: 'the server changes nothing',
    error: 1282,
    log: ['Ban #7 ist unverändert. Der Server hat die Änderung nicht angenommen.'],
  },
  { when: 'the server refuses the new one', error: 2568, log: [] as string[], fails: 'refused' },
  {
    when: 'somebody has lifted it',
    before: ['8'],
    log: [] as string[],
    fails: 'Diesen Ban gibt es nicht mehr',
  },
])('an edited ban when $when', async ({ before = ['7'], after = [], error, log: expected, fails }) => {
  let isAdded = false
  const { session, lines, log } = openServerOperations((line) => {
    if (line.startsWith('banadd')) {
      if (error) return refusal(error, 'refused')
      isAdded = true
    }
    return line === 'banlist' ? (isAdded ? after : before).map((banid) => ({ banid })) : []
  })
  const editing = editBan(session, { banId: 7, name: 'Eve', reason: '', durationSeconds: 0 })
  await (fails ? expect(editing).rejects.toThrow(fails) : editing)
  expect(log).toEqual(expected)
  expect(lines.includes('bandel banid=7')).toBe(expected.includes('Ban #7 entfernt'))
})
