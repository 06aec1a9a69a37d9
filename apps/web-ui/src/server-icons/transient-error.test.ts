/*
 * Runs failure messages through the check for transient errors. The flood case matters most: it
 * contains "timeout", yet must not be tried again, so the permanent reasons have to win.
 */
import { expect, test } from 'vitest'
import { isTransientIconError } from './transient-error.ts'

test.each([
  { message: '', isTransient: true },
  { message: 'connect ETIMEDOUT', isTransient: true },
  { message: 'File transfer: File not found', isTransient: false },
  { message: 'timeout, client is flooding', isTransient: false },
  { message: 'Unbekanntes Icon-Format', isTransient: false },
])('an icon that fails with "$message" is tried again: $isTransient', ({ message, isTransient }) => {
  expect(isTransientIconError(message)).toBe(isTransient)
})
