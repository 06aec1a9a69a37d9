/*
 * Pins down how the text of a disconnect reason decides on waiting, reconnecting and the wording
 * shown to the user.
 */
import { describe, expect, test } from 'vitest'
import { floodBanRetryDelayMs, formatDisconnectReason, shouldAutoReconnect } from './disconnect-reasons.ts'

// A stated ban time gets a margin: 2 minutes are 120,000 ms and become 135,000, 30 seconds become
// 35,000. A flood message without a time counts as ten minutes, and any other reason as no wait.
// Upper and lower case make no difference.
test.each([
  { message: 'flood ban, ban expires in 2 minutes', waitMs: 135_000 },
  { message: 'Flood Ban: ban expires in 30 seconds', waitMs: 35_000 },
  { message: 'you are flooding too much', waitMs: 600_000 },
  { message: 'server stopped', waitMs: 0 },
])('after "$message" a server is left alone for $waitMs ms', ({ message, waitMs }) => {
  expect(floodBanRetryDelayMs(message)).toBe(waitMs)
})

describe('a lost connection', () => {
  test.each([
    { message: undefined, comesBack: true },
    { message: 'ping timeout', comesBack: true },
    { message: 'bandwidth exceeded', comesBack: true },
    { message: 'permanent BAN', comesBack: false },
    { message: 'Invalid server Password', comesBack: false },
    { message: 'error 3331', comesBack: false },
  ])('with the reason "$message": reconnect $comesBack', ({ message, comesBack }) => {
    // A loss without any error also has to come back, so undefined is passed on as it is.
    expect(shouldAutoReconnect(message === undefined ? undefined : new Error(message))).toBe(comesBack)
  })

  test('has its socket trouble explained, and other reasons as they came', () => {
    expect(formatDisconnectReason('send failed: wsaenobufs')).toMatch(/Socket-Sendepuffer-Druck/)
    expect(formatDisconnectReason('server stopped')).toBe('server stopped')
  })
})
