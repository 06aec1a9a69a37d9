import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { quarantineCorruptJson, readJsonFile, writeJsonAtomic } from './json-store.ts'

let folder: string
let path: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'json-store-'))
  path = join(folder, 'bookmarks.json')
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(() => {
  vi.restoreAllMocks()
  rmSync(folder, { recursive: true })
})

const textAt = (file: string) => (existsSync(file) ? readFileSync(file, 'utf8') : null)
const held = { file: '{ "a": 1 }', backup: '{ "b": 2 }' }
const restored = { ok: true, data: { b: 2 }, source: 'backup' }

test.each([
  {
    when: 'nothing exists',
    file: null,
    backup: null,
    result: { ok: false, missing: true },
    after: [null, null],
  },
  {
    when: 'there is no backup yet',
    file: held.file,
    backup: null,
    result: { ok: true, data: { a: 1 }, source: 'file' },
    after: [held.file, held.file],
  },
  {
    when: 'the backup is broken',
    file: held.file,
    backup: '{',
    result: { ok: true, data: { a: 1 }, source: 'file' },
    after: [held.file, '{'],
  },
  {
    when: 'the file holds null',
    file: 'null',
    backup: held.backup,
    result: { ok: true, data: null, source: 'file' },
    after: ['null', held.backup],
  },
  {
    when: 'the file is gone',
    file: null,
    backup: held.backup,
    result: restored,
    after: ['{"b":2}', '{"b":2}'],
  },
  {
    when: 'the file is cut off',
    file: '{ "a"',
    backup: held.backup,
    result: restored,
    after: ['{"b":2}', '{"b":2}'],
  },
  {
    when: 'the file is blank',
    file: ' \n',
    backup: held.backup,
    result: restored,
    after: ['{"b":2}', '{"b":2}'],
  },
  { when: 'both are broken', file: '', backup: '{', result: { ok: false, missing: false }, after: ['', '{'] },
])('reading when $when', ({ file, backup, result, after }) => {
  if (file !== null) writeFileSync(path, file)
  if (backup !== null) writeFileSync(`${path}.bak`, backup)
  expect(readJsonFile(path)).toMatchObject(result)
  expect([textAt(path), textAt(`${path}.bak`)]).toEqual(after)
})

test('a file that lost its content gives way to a backup that still has it', () => {
  const isFilled = (data: unknown) => Array.isArray(data) && data.length > 0
  writeFileSync(path, '[]')
  writeFileSync(`${path}.bak`, '["mine"]')
  expect(readJsonFile(path, isFilled)).toEqual({ ok: true, data: ['mine'], source: 'backup' })

  writeJsonAtomic(path, [])
  expect(readJsonFile(path, isFilled)).toEqual({ ok: true, data: [], source: 'file' })
})

test('a write leaves the file and an equal backup, for their owner only', () => {
  const data = { name: 'Zoë', left: undefined, list: [1] }
  const nested = join(folder, 'settings', 'view.json')
  for (const [pretty, text] of [
    [true, '{\n  "name": "Zoë",\n  "list": [\n    1\n  ]\n}\n'],
    [false, '{"name":"Zoë","list":[1]}'],
  ] as const) {
    writeJsonAtomic(nested, data, { pretty })
    expect([textAt(nested), textAt(`${nested}.bak`)]).toEqual([text, text])
  }
  expect(readdirSync(join(folder, 'settings'))).toEqual(['view.json', 'view.json.bak'])
  if (process.platform !== 'win32') {
    expect([nested, `${nested}.bak`].map((file) => statSync(file).mode & 0o777)).toEqual([0o600, 0o600])
  }
})

test('a write that fails throws and leaves no temporary file', () => {
  mkdirSync(join(path, 'in the way'), { recursive: true })
  expect(() => writeJsonAtomic(path, {})).toThrow()
  expect(readdirSync(folder)).toEqual(['bookmarks.json'])
})

test('a broken file is set aside whole, and the log keeps its content to itself', () => {
  const secret = '{"privateKey":MGwDAgcAAgEg}'
  writeFileSync(path, secret)
  expect(readJsonFile(path).ok).toBe(false)
  expect(quarantineCorruptJson(path)).toBe(true)
  expect(quarantineCorruptJson(path)).toBe(true)

  const [aside, ...others] = readdirSync(folder)
  expect(others).toEqual([])
  expect(aside).toMatch(/^bookmarks\.json\.corrupt\.\d+$/)
  expect(textAt(join(folder, aside!))).toBe(secret)
  const logged = vi.mocked(console.warn).mock.calls.join('\n')
  expect(logged).not.toMatch(/MGwD|privateKey/)
  expect(logged).not.toContain(folder)
})
