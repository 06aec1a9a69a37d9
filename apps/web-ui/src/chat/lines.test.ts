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
