import { expect, test } from 'vitest'
import { classifyChannelJoinError } from './join-errors.ts'

const failure = (message: string, more: { id?: number; key?: string } = {}) =>
  Object.assign(new Error(message), more)

test.each([
  { error: failure('', { id: 777 }), kind: 'max_clients', key: 'channels.full' },
  { error: failure('', { id: 781 }), kind: 'password', key: 'channels.passwordWrong' },
  { error: failure('', { id: 768 }), kind: 'password', key: 'channels.passwordNeeded' },
  // As a page gets it, in whatever language.
  {
    error: failure('Mot de passe', { key: 'channels.passwordWrong' }),
    kind: 'password',
    key: 'channels.passwordWrong',
  },
  { error: failure('x', { key: 'channels.forbidden' }), kind: 'permissions', key: 'channels.forbidden' },
  // Words change with the language, and anybody may write them.
  { error: failure('invalid channel password', { id: 1538 }), kind: 'other' },
  { error: failure('x', { key: 'constructor' }), kind: 'other' },
])('a join that failed with $error is of the kind $kind', ({ error, ...told }) => {
  expect(classifyChannelJoinError(error)).toEqual(told)
})
