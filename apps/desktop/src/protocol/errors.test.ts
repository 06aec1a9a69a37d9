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

const refusal = (id: number) => Object.assign(new Error('refused'), { id })

test.each([
  { means: isEmptyOrPartialListError, errors: [refusal(1281), refusal(795), refusal(1282)] },
  { means: isCommandNotFoundError, errors: [refusal(256)] },
  { means: isNoModificationError, errors: [refusal(1283)] },
  { means: isCommandTimeoutError, errors: [new Failure('commandError.timeout')] },
])('$means.name goes by numbers and keys, whatever the words say', ({ means, errors }) => {
  expect(errors.filter((error) => !means(error))).toEqual([])
  const words = 'command not found, no modifications, database empty, aborted due to timeout'
  expect([refusal(2568), new Error(words), words, undefined].filter(means)).toEqual([])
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
