import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openDatabase } from './database.ts'

const PAGE_BYTES = 4096
/** In the head of the file: the number of the page that lists the free ones. */
const FREE_PAGES_AT = 32

test('a database that can be read, but no longer written, gives way to its copy', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'database-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  const file = join(folder, 'server.db')
  const rows = Array.from({ length: 100 }, (_, number) => ({
    number,
    part: 'people',
    text: `"${'Ada'.repeat(500)}"`,
  }))
  const before = openDatabase(file, vi.fn())
  before.write(rows)
  before.write(rows.slice(1).map((row) => ({ ...row, text: null })))
  before.close()
  const whole = await readFile(file)
  const end = whole.readUInt32BE(FREE_PAGES_AT) * PAGE_BYTES
  await writeFile(file, whole.fill(0xaa, end - PAGE_BYTES, end))

  const log = vi.fn()
  const after = openDatabase(file, log)
  expect(after.rows).toMatchObject(rows.slice(0, 1))
  after.write(rows)
  after.close()
  expect(log).toHaveBeenCalledWith(expect.stringContaining('was damaged'))
})
