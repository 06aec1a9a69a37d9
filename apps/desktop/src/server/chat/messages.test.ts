import { expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { sendClientMove } from '../channels/client-move.ts'
import { openServerOperations, refusal } from '../testing.ts'
import { deleteChannelChatMessage, fetchChatHistory, sendChatMessage } from './messages.ts'

const ADA = { clid: '5', client_nickname: 'Ada', client_unique_identifier: 'a/+=' }

test.each([
  { to: 'server-root', sends: 'targetmode=3 target=0' },
  { to: 'ch-7', sends: 'targetmode=2 target=7' },
  { to: 'ch-8', error: 'Du bist nicht in diesem Channel' },
  { to: 'pm-5', sends: 'targetmode=1 target=5' },
  { to: 'pm-6', sends: 'targetmode=1 target=6' },
  { to: 'pm-uid-a%2F%2B%3D', sends: 'targetmode=1 target=5' },
  { to: 'pm-uid-b', error: 'Privatchat-Partner ist nicht online' },
  { to: 'pm-uid-%E0%A4%A', error: 'Ungültiges Chat-Ziel' },
  { to: 'pm-0', error: 'Ungültiges Chat-Ziel' },
  { to: 'ch-lobby', error: 'Ungültiges Chat-Ziel' },
])('a message to $to', async ({ to, sends, error }) => {
  const { session, model, lines, addClients } = openServerOperations()
  addClients(ADA)
  model.ownChannelId = 7n
  const sending = sendChatMessage(session, to, 'Hi [b]all[/b]')
  await (error ? expect(sending).rejects.toThrow(error) : sending)
  expect(lines).toEqual(sends ? [`sendtextmessage ${sends} msg=Hi\\s[b]all[\\/b]`] : [])
})

test('a message that the server would cut is refused with its limit', async () => {
  const { session, lines } = openServerOperations()
  await sendChatMessage(session, 'ch-7', 'x'.repeat(8192))
  await expect(sendChatMessage(session, 'ch-7', 'x'.repeat(8193))).rejects.toThrow('8193 von höchstens 8192')
  expect(lines).toHaveLength(1)
})

test('nobody reads the password that people type once more, until they have seen that it was taken', async () => {
  vi.useFakeTimers({ toFake: ['performance'] })
  const { session, lines } = openServerOperations()
  await sendClientMove(session, 5, 7n, '*open* sesame')
  lines.length = 0
  const send = (text: string) => sendChatMessage(session, 'ch-7', text)
  for (const text of ['[i]open[/i] sesame', 'en sesame']) await expect(send(text)).rejects.toThrow('Passwort')
  await send('Hi')
  vi.advanceTimersByTime(60_000)
  await send('[i]open[/i] sesame')
  expect(lines).toHaveLength(2)
  vi.useRealTimers()
})

test('what the server refuses has not been said', async () => {
  const { session } = openServerOperations(() => refusal(2568, 'insufficient client permissions'))
  await expect(sendChatMessage(session, 'ch-7', 'Hi')).rejects.toThrow('insufficient client permissions')
})

test('a line of a channel is deleted by its time, and whoever asks twice deletes no other', async () => {
  const { session, lines } = openServerOperations((line) =>
    line.includes('cid=8') ? refusal(1281, 'database empty result set') : [],
  )
  await deleteChannelChatMessage(session, 'ch-7', 1_700_000_000_123, 'secret')
  await deleteChannelChatMessage(session, 'ch-8', 1)
  expect(lines).toEqual([
    'conversationmessagedelete cid=7 cpw=secret timestamp_begin=1700000000123 timestamp_end=1700000000123 limit=1',
    'conversationmessagedelete cid=8 cpw= timestamp_begin=1 timestamp_end=1 limit=1',
  ])
  for (const [id, timestamp] of [
    ['pm-5', 1],
    ['ch-7', -1],
    ['ch-7', 1.5],
  ] as const) {
    await expect(deleteChannelChatMessage(session, id, timestamp)).rejects.toThrow('Ungültige Kanalnachricht')
  }
})

test('the kept lines of a conversation come in the order of their times', async () => {
  const kept: NotifyRow[] = [
    { timestamp: '20', sender_name: 'Bob', msg: 'second' },
    { timestamp: '10', invokername: 'Ada', message: 'first' },
    { timestamp: '15', msg: '' },
    { timestamp: '30', msg: 'third' },
  ]
  const { session, lines } = openServerOperations((line) =>
    line.includes('cid=8') ? refusal(2568, 'insufficient client permissions') : kept,
  )
  expect(await fetchChatHistory(session, 'server-root', 500)).toEqual([
    { timestamp: 10, author: 'Ada', text: 'first' },
    { timestamp: 20, author: 'Bob', text: 'second' },
    { timestamp: 30, author: 'Unbekannt', text: 'third' },
  ])
  expect(await fetchChatHistory(session, 'ch-8', 0)).toEqual([])
  expect(await fetchChatHistory(session, 'pm-5')).toEqual([])
  expect(lines).toEqual([
    'conversationhistory cid=0 message_count=100',
    'conversationhistory cid=8 message_count=1',
  ])
})
