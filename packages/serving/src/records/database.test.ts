import { mkdir, mkdtemp, readFile, rm, rmdir, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openDatabase } from './database.ts'

const PAGE_BYTES = 4096
/** In the head of the file: the number of the page that lists the free ones. */
const FREE_PAGES_AT = 32

async function newFile(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'database-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  return join(folder, 'server.db')
}

test('a database that can be read, but no longer written, gives way to its copy', async () => {
  const file = await newFile()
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

test('a copy that could not be made is made up for at the end', async () => {
  const file = await newFile()
  const inTheWay = file.replace('.db', '-copy.db.new')
  await mkdir(inTheWay)
  const log = vi.fn()
  const before = openDatabase(file, log)
  before.write([{ number: 1, part: 'people', text: '"Ada"' }])
  await vi.waitFor(() => expect(log).toHaveBeenCalledWith(expect.stringContaining('no new copy')))
  await rmdir(inTheWay)
  before.close()
  await writeFile(file, 'damaged')
  const after = openDatabase(file, log)
  expect(after.rows).toMatchObject([{ text: '"Ada"' }])
  after.close()
})

test('nothing is left between the rows of what has been deleted', async () => {
  const file = await newFile()
  const database = openDatabase(file, vi.fn())
  const rows = (times: number) =>
    Array.from({ length: 30 }, (_, number) => ({
      number,
      part: 'people',
      text: `"${`Ada ${number}. `.repeat(times)}"`,
    }))
  database.write(rows(47))
  database.write(rows(1).filter(({ number }) => number % 3 === 0))
  for (const row of rows(1).slice(0, 11)) database.write([{ ...row, text: null }])
  database.clean()
  expect(await readFile(file, 'latin1')).not.toMatch(/Ada (\d|10)\./)
  database.close()
})
