import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { expect, test } from 'vitest'
import { withLine } from './lines.ts'

test('what somebody wrote outlasts all who come and go meanwhile', () => {
  const line = { channelId: 'server-root', timestamp: 0, author: 'Eve', text: '' }
  let lines: ChatMessage[] = [{ ...line, id: 'written' }]
  for (let joined = 1; joined <= 5_000; joined++)
    lines = withLine(lines, { ...line, id: `${joined}`, system: true })
  expect([lines[0]?.id, lines.at(-1)?.id]).toEqual(['written', '5000'])
  expect(lines.length).toBeLessThanOrEqual(2_100)
})

test('a flood of long lines leaves the page, and of an ordinary evening nothing does', () => {
  const line = { channelId: 'ch-1', timestamp: 0, author: 'Eve' }
  const write = (count: number, text: string) => {
    let lines: ChatMessage[] = []
    for (let id = 0; id < count; id++) lines = withLine(lines, { ...line, id: `${id}`, text })
    return lines
  }
  expect(write(2_000, 'a'.repeat(400)).length).toBe(2_000)
  const flood = write(2_000, 'a'.repeat(8_192))
  // As many as people get who open the conversation now.
  expect(flood.length).toBeGreaterThanOrEqual(122)
  expect(flood.length).toBeLessThan(250)
})
