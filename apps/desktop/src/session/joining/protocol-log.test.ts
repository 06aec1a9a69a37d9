import { afterEach, expect, test, vi } from 'vitest'
import { protocolLog } from './protocol-log.ts'

afterEach(() => void vi.restoreAllMocks())

test.each<{ level: 'info' | 'warn' | 'error'; message: string; printed?: RegExp }>([
  { level: 'info', message: 'Crypto initialized', printed: /^\[protocol\] Crypto initialized$/ },
  { level: 'info', message: '[ft] done', printed: /^\[protocol\] \[ft\] done$/ },
  { level: 'info', message: 'ping 20 ms' },
  {
    level: 'warn',
    message: 'decrypt failed, packet 5',
    printed: /^\[protocol\] \d{4}-.*Z decrypt failed, packet 5$/,
  },
  { level: 'warn', message: 'RESEND 5' },
  { level: 'warn', message: 'slow server', printed: /^\[protocol\] slow server$/ },
  { level: 'error', message: 'resend failed', printed: /^\[protocol\] resend failed$/ },
])('the protocol client\'s $level "$message" is worth a line: $printed', ({ level, message, printed }) => {
  const print = vi.spyOn(console, level).mockReturnValue()
  protocolLog[level](message)
  expect(print.mock.calls).toEqual(printed ? [[expect.stringMatching(printed)]] : [])
})
