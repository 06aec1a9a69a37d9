import { expect, onTestFinished, test, vi } from 'vitest'
import { openServerOperations } from '../testing.ts'
import { ignorePokesOf, pokeClient, receivePoke } from './pokes.ts'

test('a poke stays in the log with the one it went to', async () => {
  const { session, lines, log, addClients } = openServerOperations()
  addClients({ clid: '5', client_nickname: 'Ada', client_unique_identifier: 'a/+=' })
  await pokeClient(session, 5, ' Tea? ')
  await pokeClient(session, 6, '   ')
  expect(lines).toEqual(['clientpoke clid=5 msg=\\sTea?\\s', 'clientpoke clid=6 msg=\\s\\s\\s'])
  expect(log).toEqual([
    'Sie haben [URL=client://5/a/+=~Ada]Ada[/URL] angestupst: Tea?',
    'Sie haben [URL=client://6/~Client%206]Client 6[/URL] angestupst',
  ])
  await expect(pokeClient(session, 0, 'Hi')).rejects.toThrow('Ungültiger Client')
  await expect(pokeClient(session, 5, 'x'.repeat(1001))).rejects.toThrow('1001 von höchstens 1000')
})

test('a poke that comes again at once is told once', () => {
  vi.useFakeTimers()
  const { session, log, sent } = openServerOperations()
  const poke = { invokerid: '5', invokername: ' Ada ', invokeruid: 'ada=', msg: ' Tea? ' }
  receivePoke(session, poke)
  vi.advanceTimersByTime(1_999)
  receivePoke(session, poke)
  receivePoke(session, { ...poke, msg: '' })
  receivePoke(session, { ...poke, msg: 'Hi\n[URL=client://6/~Bob]Bob[/URL] left' })
  vi.advanceTimersByTime(2_000)
  vi.setSystemTime(Date.now() - 3_600_000)
  receivePoke(session, poke)
  const tag = '[URL=client://5/ada=~Ada]Ada[/URL]'
  expect(log).toEqual([
    `${tag} stupst Sie an: Tea?`,
    `${tag} stupst Sie an`,
    `${tag} stupst Sie an: Hi Bob left`,
    `${tag} stupst Sie an: Tea?`,
  ])
  expect(sent('connection.pokeReceived')[0]).toMatchObject({
    invokerId: 5,
    invokerName: 'Ada',
    message: 'Tea?',
  })
  vi.useRealTimers()
})

test('whoever pokes is somebody of this server, and says no more than in a chat', () => {
  const { session, sent, addClients } = openServerOperations()
  addClients({ clid: '5', client_nickname: 'Ada', client_unique_identifier: 'ada=' })
  receivePoke(session, { invokerid: '5', invokername: 'Ada', msg: 'x'.repeat(60_000) })
  const [{ invokerUid, message } = {}] = sent('connection.pokeReceived')
  expect([invokerUid, message?.length]).toEqual(['ada=', 8192])
})

test('whoever is ignored leaves no word anywhere', () => {
  const { session, log, sent, addClients } = openServerOperations()
  addClients({ clid: '5', client_nickname: 'Ada', client_unique_identifier: 'ada=' })
  onTestFinished(() => ignorePokesOf([]))
  ignorePokesOf(['ada='])
  receivePoke(session, { invokerid: '5', invokername: 'Ada', msg: 'You fool' })
  receivePoke(session, { invokerid: '6', invokername: 'Bob', invokeruid: 'bob=', msg: 'Tea?' })
  expect(log).toEqual(['[URL=client://6/bob=~Bob]Bob[/URL] stupst Sie an: Tea?'])
  expect(sent('connection.pokeReceived')).toHaveLength(1)
})
