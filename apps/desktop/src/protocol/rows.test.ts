import { expect, test } from 'vitest'
import { dedupeNotifyRows, type NotifyRow, readRows } from './rows.ts'

test('what the people of a bulk share is carried down to each of them', () => {
  const rows = readRows('notifycliententerview', [
    { clid: 1, ctid: 5, reasonid: 0 },
    { clid: 2, reasonid: null },
    { clid: 3, ctid: '7' },
    { clid: 4, ctid: '' },
  ])
  expect(rows).toEqual([
    { clid: '1', ctid: '5', reasonid: '0' },
    { clid: '2', ctid: '5', reasonid: '0' },
    { clid: '3', ctid: '7', reasonid: '0' },
    { clid: '4', ctid: '7', reasonid: '0' },
  ])
  const shared = [{ clid: 1, ctid: 5 }, { clid: 2 }]
  expect(readRows('notifyclientinfo', shared)[1]).toEqual({ clid: '2' })
  expect(readRows('notifyfilelist', [{ path: '/', cid: 3 }, { name: 'a' }])[1]).toEqual({
    name: 'a',
    path: '/',
    cid: '3',
  })
})

const long = 'a'.repeat(20_000)
/** As many as our server can have, with ids of a server that is some years old. */
const groups = Array.from({ length: 500 }, (_, at) => 12_000 + at).join()

test.each([
  {
    what: 'names have a length',
    key: 'client_nickname',
    value: 'a'.repeat(99) + long,
    kept: 'a'.repeat(100),
  },
  {
    what: 'no sign is cut in half',
    key: 'invokername',
    value: `${'a'.repeat(99)}🙂${long}`,
    kept: `${'a'.repeat(99)}\ufffd`,
  },
  { what: 'texts that only one reader sees stay whole', key: 'sdp', value: long, kept: long },
  { what: 'somebody may be in all groups', key: 'client_servergroups', value: groups, kept: groups },
  {
    what: 'nobody gets into a group whose id is the beginning of another',
    key: 'client_servergroups',
    value: `7,${groups}`,
    kept: `7,${groups.slice(0, groups.lastIndexOf(','))}`,
  },
])('$what', ({ key, value, kept }) => {
  expect(readRows('notifycliententerview', { [key]: value })).toEqual([{ [key]: kept }])
})

test.each([
  { delivered: [], rows: [] },
  { delivered: undefined, rows: [{}] },
  { delivered: { a: true, b: undefined, c: 1n }, rows: [{ a: 'true', b: '', c: '1' }] },
  { delivered: [null, 'text', ['x'], { a: 1 }], rows: [{}, {}, {}, { a: '1' }] },
])('the module may deliver $delivered', ({ delivered, rows }) => {
  expect(readRows('x', delivered)).toEqual(rows)
})

test.each<{ what: string; rows: NotifyRow[]; stay: number[] }>([
  {
    what: 'members of a group',
    rows: [{ sgid: '6', cldbid: '10' }, { cldbid: '6' }, { cldbid: '6' }],
    stay: [0, 1],
  },
  { what: 'a group', rows: [{ sgid: '6', name: 'Admins' }, { sgid: '6' }], stay: [0] },
  { what: 'a ban', rows: [{ banid: '1', cldbid: '5' }, { banid: '1' }, { banid: '2' }], stay: [0, 2] },
  { what: 'headings of permissions', rows: [{ group_id_end: '0' }, { group_id_end: '0' }], stay: [0, 1] },
  {
    what: 'files whose names look the same',
    rows: [
      { cid: '1', path: '/plans/', name: 'Caf\u00e9' },
      { cid: '1', path: 'plans', name: 'Cafe\u0301\u200b' },
      { cid: '2', path: 'plans', name: 'Caf\u00e9' },
    ],
    stay: [0, 2],
  },
  { what: 'rows without an id', rows: [{ a: '1' }, { a: '2' }, { a: '1' }], stay: [0, 1] },
])('an answer that repeats $what keeps each once', ({ rows, stay }) => {
  expect(dedupeNotifyRows(rows)).toEqual(stay.map((index) => rows[index]))
})
