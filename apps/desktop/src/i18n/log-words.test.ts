import { expect, test } from 'vitest'
import { CommandError, readServerError } from '../protocol/server-errors.ts'
import { setAppLocale, t } from './app-locale.ts'
import { Failure } from './failure.ts'
import { inLogWords } from './log-words.ts'

await setAppLocale('de')
const wrongPassword = new Failure('channels.passwordWrong').message
const refused = new CommandError(readServerError({ id: '770', msg: 'Ada: no' }), { fileName: 'song.mp3' })

test.each([
  {
    line: `[requests] x: ${t('connection.failed', { reason: 'Ada: no' })}`,
    logged: '[requests] x: connection.failed',
  },
  {
    line: `[a] b: c: ${t('connection.failed', { reason: wrongPassword })}\n    at x`,
    logged: '[a] b: c: connection.failed (reason: channels.passwordWrong)\n    at x',
  },
  { line: t('log.reconnectingIn', { seconds: 8 }), logged: 'log.reconnectingIn (seconds: 8)' },
  { line: `[ft] ${refused.message}`, logged: '[ft] serverError (id: 770)' },
  { line: '[voice] nothing of ours: at all', logged: '[voice] nothing of ours: at all' },
])('the log says "$logged"', ({ line, logged }) => {
  expect(inLogWords(line)).toBe(logged)
})
