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
