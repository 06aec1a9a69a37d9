import { expect, test } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { openServerOperations, refusal } from '../testing.ts'

const ADA = { clid: '5', client_nickname: 'Ada', client_unique_identifier: 'a/+=' }

test.each([
  { to: 'server-root', sends: 'targetmode=3 target=0' },
  { to: 'ch-7', sends: 'targetmode=2 target=7' },
  { to: 'pm-5', sends: 'targetmode=1 target=5' },
  { to: 'pm-6', sends: 'targetmode=1 target=6' },
  { to: 'pm-uid-a%2F%2B%3D', sends: 'targetmode=1 target=5' },
  { to: 'pm-uid-b', error: 'Privatchat-Partner ist nicht online' },
  { to: 'pm-uid-%E0%A4%A', error: 'Ungültiges Chat-Ziel' },
  { to: 'pm-0', error: 'Ungültiges Chat-Ziel' },
  { to: 'ch-lobby', error: 'Ungültiges Chat-Ziel' },
])('a message to $to', async ({ to, sends, error }) => {
  const { service, lines, addClients } = openServerOperations()
  addClients(ADA)
  const sending = service.sendChatMessage(to, 'Hi [b]all[/b]')
  await (error ? expect(sending).rejects.toThrow(error) : sending)
  expect(lines).toEqual(sends ? [`sendtextmessage ${sends} msg=Hi\\s[b]all[\\/b]`] : [])
})

test('a line of a channel is deleted by its time', async () => {
  const { service, lines } = openServerOperations()
  await service.deleteChannelChatMessage('ch-7', 1_700_000_000_123, 'secret')
  expect(lines).toEqual([
    'conversationmessagedelete cid=7 cpw=secret timestamp_begin=1700000000122 timestamp_end=1700000000123 limit=1',
  ])
  for (const [id, timestamp] of [
    ['pm-5', 1],
    ['ch-7', -1],
    ['ch-7', 1.5],
  ] as const) {
    await expect(service.deleteChannelChatMessage(id, timestamp)).rejects.toThrow('Ungültige Kanalnachricht')
  }
})

test('the kept lines of a conversation come in the order of their times', async () => {
  const kept: NotifyRow[] = [
    { timestamp: '20', sender_name: 'Bob', msg: 'second' },
    { timestamp: '10', invokername: 'Ada', message: 'first' },
    { timestamp: '15', msg: '' },
    { timestamp: '30', msg: 'third' },
  ]
  const { service, lines } = openServerOperations((line) =>
    line.includes('cid=8') ? refusal(2568, 'insufficient client permissions') : kept,
  )
  expect(await service.fetchChatHistory('server-root', 500)).toEqual([
    { timestamp: 10, author: 'Ada', text: 'first' },
    { timestamp: 20, author: 'Bob', text: 'second' },
    { timestamp: 30, author: 'Unbekannt', text: 'third' },
  ])
  expect(await service.fetchChatHistory('ch-8', 0)).toEqual([])
  expect(await service.fetchChatHistory('pm-5')).toEqual([])
  expect(lines).toEqual([
    'conversationhistory cid=0 message_count=100',
    'conversationhistory cid=8 message_count=1',
  ])
})

test('both sides of a private chat learn what the other does', async () => {
  const { service, model, lines, sent, addClients } = openServerOperations()
  addClients(ADA)
  await service.sendPrivateChatStatus('pm-uid-a%2F%2B%3D', 'composing')
  await service.sendPrivateChatStatus('pm-uid-nobody', 'composing')
  await service.sendPrivateChatStatus('pm-5', 'closed')
  expect(lines).toEqual(['clientchatcomposing clid=5', 'clientchatclosed clid=5'])

  service.capturePrivateChatStatus('composing', { clid: '5', clname: 'Old name' })
  service.capturePrivateChatStatus('closed', { clid: '6', cluid: 'eve=', clname: ' Eve ' })
  service.capturePrivateChatStatus('closed', { clid: '1' })
  service.capturePrivateChatStatus('closed', {})
  expect(sent('connection.privateChatStatusChanged')).toEqual([
    { clientId: 5, uniqueId: 'a/+=', nickname: 'Ada', status: 'composing' },
    { clientId: 6, uniqueId: 'eve=', nickname: 'Eve', status: 'closed' },
  ])
  model.state = 'reconnecting'
  await service.sendPrivateChatStatus('pm-5', 'closed')
  expect(lines).toHaveLength(2)
})

test('a poke stays in the log with the one it went to', async () => {
  const { service, lines, log, addClients } = openServerOperations()
  addClients(ADA)
  await service.pokeClient(5, ' Tea? ')
  await service.pokeClient(6, '   ')
  expect(lines).toEqual(['clientpoke clid=5 msg=\\sTea?\\s', 'clientpoke clid=6 msg=\\s\\s\\s'])
  expect(log).toEqual([
    'Sie haben [URL=client://5/a/+=~Ada]Ada[/URL] angestupst: Tea?',
    'Sie haben [URL=client://6/~Client%206]Client 6[/URL] angestupst',
  ])
  await expect(service.pokeClient(0, 'Hi')).rejects.toThrow('Ungültiger Client')
})
