import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { readJsonFile } from './json-store.ts'
import { allSaved, saveJson } from './save-json.ts'
import { removeCutOffWrites } from './temporary-files.ts'

let folder: string
let path: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'save-json-'))
  path = join(folder, 'bookmarks.json')
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(() => {
  vi.restoreAllMocks()
  rmSync(folder, { recursive: true })
})

const content = () => readFileSync(path, 'utf8')

test('the newest content wins, whoever else is still waiting', async () => {
  const list = ['first']
  const first = saveJson(path, list)
  // What changes later belongs to the next save.
  list.push('second')
  await first
  expect(content()).toBe('["first"]')

  const saves = [list, 'skipped', 'newest'].map(async (data) => {
    await new Promise(setImmediate)
    await saveJson(path, data)
  })
  await Promise.all(saves)
  expect([content(), readFileSync(`${path}.bak`, 'utf8')]).toEqual(['"newest"', '"newest"'])
  expect(readdirSync(folder)).toEqual(['bookmarks.json', 'bookmarks.json.bak'])
})

test('a save that fails says so, leaves nothing behind and keeps none after it from working', async () => {
  mkdirSync(join(path, 'in the way'), { recursive: true })
  await expect(saveJson(path, 1)).rejects.toThrow()
  expect(readdirSync(folder)).toEqual(['bookmarks.json'])
  rmSync(path, { recursive: true })
  await saveJson(path, 2)
  expect(content()).toBe('2')
})

test('the end of the application waits for open saves, and tries those again that failed', async () => {
  mkdirSync(join(path, 'in the way'), { recursive: true })
  await expect(saveJson(path, 'only here')).rejects.toThrow()
  rmSync(path, { recursive: true })
  const other = join(folder, 'new', 'view.json')
  saveJson(other, {})
  await allSaved()
  expect([content(), readFileSync(other, 'utf8')]).toEqual(['"only here"', '{}'])
})

/** Saves without end, and names on each line what has been kept by then. */
const BUSY_PROGRAM = `
  import { saveJson } from "${import.meta.resolve('./save-json.ts')}"
  for (let count = 1; ; count += 3) {
    for (const later of [0, 1]) saveJson(process.argv[1], { count: count + later, rest: 'x'.repeat(500_000) })
    await new Promise(setImmediate)
    await saveJson(process.argv[1], { count: count + 2 })
    console.log(count + 2)
  }
`

test('what was kept survives the end of the program at any moment', async () => {
  for (let round = 0; round < 8; round++) {
    const program = spawn(process.execPath, ['--input-type=module', '--eval', BUSY_PROGRAM, path])
    const printed = text(program.stdout)
    await once(program.stdout, 'readable')
    setTimeout(() => program.kill('SIGKILL'), 40 * Math.random())
    await once(program, 'exit')

    const kept = Number((await printed).trimEnd().split('\n').at(-1))
    const file = readJsonFile(path)
    expect(file).toMatchObject({ ok: true, source: 'file' })
    expect((file as { data: { count: number } }).data.count).toBeGreaterThanOrEqual(kept)
    await removeCutOffWrites(folder)
    expect(readdirSync(folder)).toEqual(['bookmarks.json', 'bookmarks.json.bak'])
  }
})

test.each([
  { of: 'a process that is gone', pid: 2 ** 30, age: 0, stays: false },
  { of: 'another one that runs', pid: process.ppid, age: 0, stays: true },
  { of: 'one whose number somebody else has by now', pid: process.ppid, age: 3_600_000, stays: false },
  { of: 'this one', pid: process.pid, age: 0, stays: true },
  { of: 'an earlier run with the same number', pid: process.pid, age: 3_600_000, stays: false },
])('tidying up after the write of $of', async ({ pid, age, stays }) => {
  const temporary = `${path}.${pid}.${Date.now() - age}.tmp`
  for (const file of [path, temporary]) writeFileSync(file, '{}')
  await removeCutOffWrites(folder)
  expect([existsSync(path), existsSync(temporary)]).toEqual([true, stays])
})
