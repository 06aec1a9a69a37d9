import { execFileSync } from 'node:child_process'
import { expect, test } from 'vitest'

const PRINT = `import("${import.meta.resolve('./system-locale.ts')}").then((m) => console.log(m.systemLocale()))`

test.skipIf(process.platform !== 'linux').each([
  { env: { LANG: 'fa_IR.UTF-8' }, locale: 'fa-IR' },
  { env: { LANG: 'fa_IR.UTF-8', LC_ALL: '' }, locale: 'fa-IR' },
  { env: { LANG: 'C.UTF-8', LC_ALL: '' }, locale: 'en-US' },
  { env: { LANG: 'en_US.UTF-8', LC_MESSAGES: 'ru_RU', LC_ALL: '' }, locale: 'ru-RU' },
])('a system with $env speaks $locale', ({ env, locale }) => {
  expect(execFileSync(process.execPath, ['-e', PRINT], { env, encoding: 'utf8' }).trim()).toBe(locale)
})
