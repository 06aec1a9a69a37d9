import { expect, test } from 'vitest'
import { errorId, errorText, reasonBeside } from './error-text.ts'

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

test('a line that names the file gives only the reason', () => {
  const error = new Error('Datei nicht gefunden (song (1).mp3)')
  expect([reasonBeside('song (1).mp3', error), reasonBeside('b', error)]).toEqual([
    'Datei nicht gefunden',
    error.message,
  ])
})
