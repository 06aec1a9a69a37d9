import type { EventKind } from '@brondal/shared/event-log/records.ts'
import { afterEach, expect, test } from 'vitest'
import { setAppLocale } from '../../i18n/app-locale.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { createTestClient, createTestSession } from '../testing.ts'

afterEach(() => setAppLocale('de').then(() => {}))

const ADA = { clid: '5', client_nickname: 'Ada', client_unique_identifier: 'ada=' }

/** The own client 1 is in Talk, Ada in Lobby. Links are shown by their names alone. */
function openSession() {
  const session = createTestSession()
  const { model, hear, sent } = session
  hear('channellist', { cid: '7', channel_name: 'Lobby' }, { cid: '8', channel_name: 'Talk' })
  hear('notifycliententerview', { clid: '1', ctid: '8' }, { ...ADA, ctid: '7' })
  Object.assign(model, { client: createTestClient(), state: 'connected', ownChannelId: 8n })
  const lines = () =>
    sent('connection.eventLogged').map(({ text, kind }) => ({
      line: text.replace(/\[URL=client:[^\]]*\](.*?)\[\/URL\]/g, '<$1>'),
      kind,
    }))
  return { model, hear, sent, lines }
}

/** What the log says of one row. */
function linesAfter(command: string, row: NotifyRow) {
  const { hear, lines } = openSession()
  hear(command, row)
  return lines()
}

const byBob = { invokerid: '6', invokername: 'Bob' }

test.each<{ row: NotifyRow; line?: string; kind?: EventKind }>([
  { row: { ctid: '7' }, line: '<Ada> hat den Server betreten', kind: 'view-enter' },
  {
    row: { ctid: '8', reasonid: '0', cfid: '0' },
    line: '<Ada> hat den Server betreten',
    kind: 'view-enter-channel',
  },
  {
    row: { ctid: '8', cfid: '7', reasonid: '2' },
    line: '<Ada> erschien von Lobby nach deinem Channel Talk',
    kind: 'view-enter-channel',
  },
  {
    row: { ctid: '7', cfid: '7', reasonid: '0' },
    line: '<Ada> erschien von Lobby nach Channel Lobby',
    kind: 'view-enter',
  },
  {
    row: { ctid: '8', cfid: '7', reasonid: '4', reasonmsg: ' spam ', ...byBob },
    line: '<Ada> erschien von Lobby nach deinem Channel Talk, gekickt von <Bob> (spam)',
    kind: 'moved-kicked',
  },
  {
    row: { cid: '9', reasonid: '4', ...byBob },
    line: '<Ada> erschien nach Channel Channel 9, gekickt von <Bob>',
    kind: 'moved-kicked',
  },
  { row: { ctid: '8', reasonid: '1' } },
  { row: { ctid: '8', cfid: '7', reasonid: '0' } },
  { row: { ctid: '0' } },
  { row: { clid: '1', ctid: '8' } },
  { row: { clid: '9', ctid: '8', client_type: '1' } },
])('an entry with $row says: $line', ({ row, line, kind }) => {
  expect(linesAfter('notifycliententerview', { ...ADA, ...row })).toEqual(line ? [{ line, kind }] : [])
})

test.each<{ row: NotifyRow; line?: string; kind?: EventKind }>([
  { row: { reasonid: '8', reasonmsg: 'bye' }, line: '<Ada> hat den Server verlassen (bye)' },
  {
    row: { reasonid: '8', reasonmsg: 'bye)\n[URL=client://6/bert=~Bert]Bert[/URL] is banned (' },
    line: '<Ada> hat den Server verlassen (bye) Bert is banned ()',
  },
  { row: { reasonid: '3' }, line: '<Ada> hat die Verbindung verloren (Timeout)', kind: 'disconnect' },
  {
    row: { reasonid: '5', ...byBob },
    line: '<Ada> wurde vom Server gekickt von <Bob>.',
    kind: 'moved-kicked',
  },
  {
    row: { reasonid: '6', reasonmsg: 'spam' },
    line: '<Ada> wurde vom Server gebannt. (spam)',
    kind: 'moved-kicked',
  },
  {
    row: { reasonid: '4', ...byBob },
    line: '<Ada> wurde aus Channel Lobby gekickt von <Bob>.',
    kind: 'moved-kicked',
  },
  {
    row: { clid: '9', reasonid: '4' },
    line: '<Client 9> wurde aus Channel ? gekickt.',
    kind: 'moved-kicked',
  },
  { row: { reasonid: '7' } },
  { row: {} },
  {
    row: { clid: '1', reasonid: '4' },
    line: 'Sie wurden aus dem Channel gekickt',
    kind: 'moved-kicked',
  },
])('a leave with $row says: $line', ({ row, line, kind }) => {
  expect(linesAfter('notifyclientleftview', { clid: '5', ...row })).toEqual(line ? [{ line, kind }] : [])
})

test.each<{ row: NotifyRow; line?: string; kind?: EventKind }>([
  { row: { reasonid: '0' }, line: '<Ada> wechselte von Channel Lobby nach Talk', kind: 'view-enter-channel' },
  {
    row: { reasonid: '1', ...byBob },
    line: '<Ada> wurde von Channel Lobby nach Talk verschoben von <Bob>',
    kind: 'moved-kicked',
  },
  {
    row: { reasonid: '1' },
    line: '<Ada> wurde von Channel Lobby nach Talk verschoben',
    kind: 'moved-kicked',
  },
  {
    row: { reasonid: '4', cfid: '9', reasonmsg: 'spam', ...byBob },
    line: '<Ada> wurde von Channel Channel 9 nach Talk gekickt von <Bob> (spam)',
    kind: 'moved-kicked',
  },
  { row: { ctid: '9' }, line: '<Ada> wechselte von Channel Lobby nach Channel 9' },
  { row: { cfid: '8' } },
  { row: { clid: '9' } },
  { row: { clid: '1', ctid: '7' } },
  { row: { clid: '1', ctid: '7', reasonid: '1', invokerid: '1', invokername: 'Eve' } },
  {
    row: { clid: '1', ctid: '7', reasonid: '4', ...byBob },
    line: '"Bob" hat Sie aus dem Channel gekickt (Talk)',
    kind: 'moved-kicked',
  },
])('a move with $row says: $line', ({ row, line, kind }) => {
  const moved = { clid: '5', ctid: '8', ...row }
  expect(linesAfter('notifyclientmoved', moved)).toEqual(line ? [{ line, kind }] : [])
})

test.each([
  { reasonid: '1', text: 'Eve wurde von Channel Talk nach Lobby verschoben von Bob' },
  { reasonid: '4', text: 'Eve wurde von Channel Talk nach Lobby gekickt von Bob (spam)' },
])('whoever is put into another channel reads at once: $text', ({ reasonid, text }) => {
  const { hear, sent } = openSession()
  hear('notifyclientupdated', { clid: '1', client_nickname: 'Eve' })
  hear('notifyclientmoved', { clid: '1', ctid: '7', reasonid, reasonmsg: 'spam', ...byBob })
  expect([sent('voice.warned'), sent('connection.eventLogged')]).toMatchObject([[{ text }], [{}]])
})

test('each line is in the language of its moment', async () => {
  const { hear, lines } = openSession()
  const leave = () => hear('notifyclientleftview', { ...ADA, reasonid: '8' })
  leave()
  await setAppLocale('en')
  leave()
  expect(lines().map(({ line }) => line)).toEqual(['<Ada> hat den Server verlassen', '<Ada> left the server'])
})

test('people in channels that we no longer hear of leave without a word', () => {
  const { model, hear, lines } = openSession()
  // Nobody has told yet where this one is.
  hear('notifycliententerview', { clid: '6' })
  hear('notifychannelunsubscribed', { cid: '7' }, { cid: '0' }, {})
  expect([lines(), [...model.clientMap.keys()]]).toEqual([[], [1, 6]])
})
