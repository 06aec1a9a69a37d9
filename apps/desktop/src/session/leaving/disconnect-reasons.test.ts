import { describe, expect, test } from 'vitest'
import { connectRefusal } from '../../protocol/connect-errors.ts'
import { wordsOfServer } from '../../protocol/errors.ts'
import { moduleFailure } from '../../protocol/module-errors.ts'
import {
  floodBanRetryDelayMs,
  formatDisconnectReason,
  isIdleTimeout,
  lossNoticeTitle,
  shouldAutoReconnect,
} from './disconnect-reasons.ts'

test.each([
  { message: 'flood ban, ban expires in 2 minutes', waitMs: 135_000 },
  { message: 'Flood Ban: ban expires in 30 seconds', waitMs: 35_000 },
  { message: 'you are flooding too much', waitMs: 600_000 },
  { message: 'server stopped', waitMs: 0 },
])('after "$message" a server is left alone for $waitMs ms', ({ message, waitMs }) => {
  expect(floodBanRetryDelayMs(message)).toBe(waitMs)
})

test('a ban that the server tells by its number gets its time as well', () => {
  const error = { message: '', extraMessage: 'ban expires in 30 seconds: noise', failedPermId: 0 }
  const [flood, ban, full] = [3331, 3329, 1027].map((id) => wordsOfServer(connectRefusal({ ...error, id })))
  expect([flood, ban, full].map((words) => floodBanRetryDelayMs(words!))).toEqual([35_000, 35_000, 0])
})

describe('a lost connection', () => {
  test.each(['idle timeout', 'connection lost', 'too slow to read'])('by "%s" comes back', (code) => {
    const error = moduleFailure(code)
    expect([shouldAutoReconnect(error), lossNoticeTitle(error)]).toEqual([true, 'Verbindung verloren'])
    expect(isIdleTimeout(error)).toBe(code === 'idle timeout')
  })

  test.each([
    { message: undefined, comesBack: true },
    { message: 'ping timeout', comesBack: true },
    { message: 'bandwidth exceeded', comesBack: true },
    { message: 'permanent BAN', comesBack: false },
    { message: 'Invalid server Password', comesBack: false },
    { message: 'error 3331', comesBack: false },
  ])('with the reason "$message": reconnect $comesBack', ({ message, comesBack }) => {
    expect(shouldAutoReconnect(message === undefined ? undefined : new Error(message))).toBe(comesBack)
  })

  test('has its socket trouble explained, and other reasons as they came', () => {
    expect(formatDisconnectReason('send failed: wsaenobufs')).toMatch(/Socket-Sendepuffer-Druck/)
    expect(formatDisconnectReason('server stopped')).toBe('server stopped')
  })
})
