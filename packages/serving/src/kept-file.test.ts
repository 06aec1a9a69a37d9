import { mkdir, mkdtemp, readFile, rm, rmdir, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { keepInFile, readKeptFile } from './kept-file.ts'

test('nobody goes on without a file that is damaged', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'kept-file-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  const file = join(folder, 'list')
  expect(await readKeptFile(file, JSON.parse)).toBeUndefined()
  await writeFile(file, '["one"')
  await expect(readKeptFile(file, JSON.parse)).rejects.toThrow(`${file} cannot be read`)
})

test('what could not be written is written the next time, and nobody is told too early', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'kept-file-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  const file = join(folder, 'list')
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
