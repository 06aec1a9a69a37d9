import { mkdir, readFile, rmdir } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { keepInFile } from './kept-file.ts'
import { temporaryFolder } from './testing/test-server.ts'

test('what could not be written is written the next time, and nobody is told too early', async () => {
  const file = join(await temporaryFolder(), 'list')
  let text = 'one'
  const keep = keepInFile(file, () => text)
  const kept = () => readFile(file, 'utf8')
  await keep()
  text = 'two'
  await mkdir(`${file}.new`)
  await expect(keep()).rejects.toThrow()
  expect(await kept()).toBe('one')
  await rmdir(`${file}.new`)

  const begun = keep()
  await Promise.resolve()
  text = 'three'
  await Promise.all([begun, keep()])
  expect(await kept()).toBe('three')
})
