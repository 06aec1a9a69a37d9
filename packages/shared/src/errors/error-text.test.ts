import { expect, test } from 'vitest'
import { errorId, errorText } from './error-text.ts'

const prefix = "Error invoking remote method 'connection.connect':"

test.each([
  { error: new Error(`${prefix} Error: Server voll `), says: 'Server voll' },
  { error: { message: `${prefix}Zu spät` }, says: 'Zu spät' },
  { error: new Error(`${prefix} Error: `), says: `${prefix} Error:` },
  { error: 'Error: as it is', says: 'Error: as it is' },
  { error: undefined, says: 'undefined' },
])('a failure says "$says"', ({ error, says }) => {
  expect(errorText(error)).toBe(says)
})

test('only a number counts as the id of an error', () => {
  const errors = [{ id: 781 }, { id: '781' }, { id: '' }, { id: null }, { id: 'x' }, new Error('x'), null]
  expect(errors.map(errorId)).toEqual([781, 781, ...Array(5).fill(undefined)])
})
