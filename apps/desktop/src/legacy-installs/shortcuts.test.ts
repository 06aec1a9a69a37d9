import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Shortcut } from './shortcut-files.ts'
import { fixLegacyWindowsShortcuts } from './shortcuts.ts'

const execPath = 'C:\\Program Files\\Brondal 2\\Brondal 2.exe'
const TARGETS: Record<string, string> = {
  'ours.lnk': '"c:\\program files\\brondal 2\\QUORVELLE 2.EXE\\"',
  'others.LNK': 'D:\\Old\\Quorvelle 2.exe',
}

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'shortcuts-'))
  mkdirSync(join(folder, 'desktop/a/b/c'), { recursive: true })
})
afterEach(() => rmSync(folder, { recursive: true }))

async function fix(refuses = false): Promise<Shortcut[]> {
  const written: Shortcut[] = []
  const fix = {
    execPath,
    roots: [{ folder: join(folder, 'desktop'), depth: 2 }],
    markerFile: join(folder, 'done'),
  }
  await fixLegacyWindowsShortcuts(fix, {
    read: async (files) =>
      files.map((file) => ({ file, target: TARGETS[basename(file)]!, description: 'Quorvelle, laut' })),
    async retarget(shortcuts) {
      written.push(...shortcuts)
      return refuses ? shortcuts.map(({ file }) => file) : []
    },
  })
  return written
}

test("shortcuts to the former program of this install start today's, and nobody looks for them again", async () => {
  const [near, tooDeep] = [join(folder, 'desktop/a/b/ours.lnk'), join(folder, 'desktop/a/b/c/ours.lnk')]
  for (const file of [near, tooDeep, join(folder, 'desktop/others.LNK')]) writeFileSync(file, '')
  expect(await fix()).toEqual([{ file: near, target: execPath, description: 'Brondal, laut' }])
  expect(await fix()).toEqual([])
})

test('what Windows refuses is tried at three starts', async () => {
  writeFileSync(join(folder, 'desktop/ours.lnk'), '')
  const tries: number[] = []
  for (const _ of [1, 2, 3, 4]) tries.push((await fix(true)).length)
  expect(tries).toEqual([1, 1, 1, 0])
  expect(readdirSync(folder)).toContain('done')
})
