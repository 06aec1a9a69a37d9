import { expect, test } from 'vitest'
import type { WebSocket } from 'ws'
import { createOutbox } from './page-link.ts'

test('a page is behind until it has dealt with most of what it was sent, or has gone', () => {
  const outbox = createOutbox()
  const socket = { send() {} } as unknown as WebSocket
  outbox.connect(socket)
  const flood = () => Array.from({ length: 1000 }, () => outbox.post({ event: 'x', args: [] }))
  outbox.post({ event: 'x', args: ['y'.repeat(1_000_000)] })
  expect(outbox.isBehind()).toBe(false)
  flood()
  expect(outbox.isBehind()).toBe(true)
  for (let times = 0; times < 10; times++) outbox.reached()
  expect(outbox.isBehind()).toBe(false)
  flood()
  outbox.disconnect(socket)
  outbox.connect(socket)
  expect(outbox.isBehind()).toBe(false)
})
