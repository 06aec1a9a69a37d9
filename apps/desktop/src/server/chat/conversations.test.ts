import { expect, test } from 'vitest'
import { createConversations } from './conversations.ts'

const line = (text: string, timestamp = 0) => ({
  id: text,
  channelId: 'ch-1',
  author: 'Ada',
  text,
  timestamp,
})

test('others cannot fill the memory: the oldest lines go, and the oldest conversations', () => {
  const conversations = createConversations()
  for (let at = 1; at <= 2_001; at++) conversations.add('ch-1', [line(`${at}`)])
  expect(conversations.linesOf('ch-1')).toHaveLength(2_000)
  expect(conversations.linesOf('ch-1')[0]).toMatchObject({ text: '2' })

  for (const letter of 'abc') conversations.add('ch-2', [line(letter.repeat(400_000))])
  expect(conversations.linesOf('ch-2').map(({ text }) => text[0])).toEqual(['b', 'c'])

  for (let partner = 1; partner < 200; partner++) conversations.add(`pm-${partner}`, [line('Hi')])
  expect(['ch-1', 'ch-2', 'pm-1'].map((id) => conversations.linesOf(id).length)).toEqual([0, 2, 1])
})

test('events make room for what people wrote, but for the newest', () => {
  const conversations = createConversations()
  const hear = (text: string, system = false) => conversations.add('server-root', [{ ...line(text), system }])
  const texts = () => conversations.linesOf('server-root').map(({ text }) => text)
  hear('Hello')
  for (let joined = 1; joined <= 3_000; joined++) hear(`${joined} joined`, true)
  expect([texts()[0], texts().at(-1)]).toEqual(['Hello', '3000 joined'])

  for (let said = 1; said <= 2_000; said++) hear(`${said}`)
  hear('Bob left', true)
  hear('Bye')
  expect([texts().length, ...texts().slice(-3)]).toEqual([2_000, '2000', 'Bob left', 'Bye'])
})
