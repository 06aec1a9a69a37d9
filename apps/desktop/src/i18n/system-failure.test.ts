import { open } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { expect, test } from 'vitest'
import { Failure } from './failure.ts'
import { inOurWords } from './system-failure.ts'

test.each([
  { path: `${tmpdir()}/nowhere/diary`, says: 'Das hat nicht geklappt (eine Datei oder ein Ordner fehlt).' },
  { path: tmpdir(), says: 'Das hat nicht geklappt (EISDIR).' },
])('the system says "$says", and names nothing', async ({ path, says }) => {
  const refusal = await open(path, 'w').catch(inOurWords)
  expect(refusal).toBeInstanceOf(Failure)
  expect(refusal).toMatchObject({ message: says, cause: { path } })
})
