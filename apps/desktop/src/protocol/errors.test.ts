import { expect, test } from 'vitest'
import { Failure } from '../i18n/failure.ts'
import {
  describeMissingServerFile,
  isCommandNotFoundError,
  isCommandTimeoutError,
  isEmptyOrPartialListError,
  isNoModificationError,
  normalizeErrorParams,
} from './errors.ts'

const refusal = (id: number, message = 'refused') => Object.assign(new Error(message), { id })

test.each([
  {
    means: isEmptyOrPartialListError,
    errors: [refusal(1281), refusal(795), refusal(1282), refusal(1, 'SQL empty')],
  },
  { means: isCommandNotFoundError, errors: [refusal(256), new Error('Command not found')] },
  { means: isNoModificationError, errors: [refusal(1283), new Error('sql no modifications')] },
  {
    means: isCommandTimeoutError,
    errors: [new Failure('commandError.timeout'), new Error('x aborted due to timeout')],
  },
])('$means.name knows the server by its ids and its texts', ({ means, errors }) => {
  expect(errors.filter((error) => !means(error))).toEqual([])
  expect([refusal(2568), new Error('refused'), 'refused', undefined].filter(means)).toEqual([])
})

test('our own words tell a program nothing, whatever they say', () => {
  const ours = new Failure('connectFailure.handshake', { reason: 'database empty, aborted due to timeout' })
  expect([isEmptyOrPartialListError(ours), isCommandTimeoutError(ours)]).toEqual([false, false])
  expect(isEmptyOrPartialListError(Object.assign(ours, { id: 1281 }))).toBe(true)
})

test.each([
  { row: { name: '/icon_-5' }, file: 'Icon 4294967291 (/icon_-5)' },
  { row: { name: ' notes.txt ', path: 'AVATAR_ada' }, file: 'Avatar ada' },
  { row: { name: '', path: '/plans', extra_msg: 'x' }, file: '/plans' },
  { row: { msg: 'file not found' }, file: '' },
])('$row is about "$file"', ({ row, file }) => {
  expect(describeMissingServerFile(normalizeErrorParams([row]) ?? {})).toBe(file)
})

test('an error reply is its first row, in text', () => {
  expect(normalizeErrorParams([{ id: 5, msg: null }, { id: 6 }])).toEqual({ id: '5' })
  expect([undefined, 'text', [], [[{ id: 5 }]]].map(normalizeErrorParams)).toEqual([
    ...[undefined, undefined],
    ...[undefined, undefined],
  ])
})
