import { expect, test } from 'vitest'
import { classifyChannelJoinError } from './join-errors.ts'

const failure = (message: string, id?: number) => Object.assign(new Error(message), { id })

test.each([
  { error: failure('', 777), kind: 'max_clients', message: 'Maximale Client-Anzahl im Channel erreicht' },
  {
    error: failure('channel maxclient reached'),
    kind: 'max_clients',
    message: 'Maximale Client-Anzahl im Channel erreicht',
  },
  { error: failure('invalid password', 781), kind: 'password', message: 'Channel-Passwort ist falsch' },
  { error: failure('', 768), kind: 'password', message: 'Channel-Passwort erforderlich' },
  { error: 'Channel-Passwort ist falsch', kind: 'password', message: 'Channel-Passwort ist falsch' },
  {
    error: 'Unzureichende Client-Berechtigungen',
    kind: 'permissions',
    message: 'Unzureichende Client-Berechtigungen',
  },
  { error: failure('  '), kind: 'other', message: 'Channel-Wechsel fehlgeschlagen' },
  { error: failure(' invalid channelID ', 768_000), kind: 'other', message: 'invalid channelID' },
])('a join that failed with $error is of the kind $kind', ({ error, kind, message }) => {
  expect(classifyChannelJoinError(error)).toEqual({ kind, message })
})
