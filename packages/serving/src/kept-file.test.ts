import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { readKeptFile } from './kept-file.ts'

test('nobody goes on without a file that is damaged', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'kept-file-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  const file = join(folder, 'list')
  expect(await readKeptFile(file, JSON.parse)).toBeUndefined()
  await writeFile(file, '["one"')
  await expect(readKeptFile(file, JSON.parse)).rejects.toThrow(`${file} cannot be read`)
})
