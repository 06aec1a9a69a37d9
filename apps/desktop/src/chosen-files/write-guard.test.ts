import { mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { app } from '@brondal/shell/index.ts'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { files } from './subject.ts'
import { rememberUserSavePath } from './write-guard.ts'

let folder: string
const at = (...names: string[]) => join(folder, ...names)
const write = (path: string, text = 'new') =>
  files.requests['app.writeFile']({ path, data: new TextEncoder().encode(text) })

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'guard-'))
  mkdirSync(at('temp'))
  mkdirSync(at('home'))
  writeFileSync(at('home/secret'), 'old')
  app.setPath('temp', at('temp'))
})
afterEach(() => {
  app.setPath('temp', tmpdir())
  rmSync(folder, { recursive: true })
})

test('a file that people picked is written once', async () => {
  rememberUserSavePath(at('home/chat.txt'))
  await write(at('home/../home/chat.txt'))
  expect(readFileSync(at('home/chat.txt'), 'utf8')).toBe('new')
  await expect(write(at('home/chat.txt'))).rejects.toThrow('Ungültige Schreibanfrage')
})

test('a pick leads where it led when people made it', async () => {
  symlinkSync(at('home'), at('shown'))
  rememberUserSavePath(at('shown/chat.txt'))
  symlinkSync(at('home/secret'), at('home/chat.txt'))
  await expect(write(at('shown/chat.txt'))).rejects.toThrow()
  expect(readFileSync(at('home/secret'), 'utf8')).toBe('old')
})

test('the copy of a dropped file is written, and no other follows it', async () => {
  const copy = at('temp/brd2-upload-1700000000000-a_b_ c.txt')
  await write(copy)
  await expect(write(copy, 'other')).rejects.toThrow()
  expect(readFileSync(copy, 'utf8')).toBe('new')
})

test.each([
  'home/secret',
  'temp/notes.txt',
  'temp/brd2-upload-x-secret',
  'temp/brd2-upload-1-../../home/secret',
  'temp/brd2-upload-1-a:stream',
  'home/brd2-upload-1-a',
  'temp/brd2-upload-1-link',
  'temp/brd2-upload-1-nowhere',
  'temp/inner/brd2-upload-1-a',
])('a page cannot write %s by itself', async (path) => {
  symlinkSync(at('home/secret'), at('temp/brd2-upload-1-link'))
  symlinkSync(at('home/new'), at('temp/brd2-upload-1-nowhere'))
  symlinkSync(at('home'), at('temp/inner'))
  await expect(write(`${folder}/${path}`)).rejects.toThrow()
  expect(readFileSync(at('home/secret'), 'utf8')).toBe('old')
  expect(() => readFileSync(at('home/new'))).toThrow()
})
