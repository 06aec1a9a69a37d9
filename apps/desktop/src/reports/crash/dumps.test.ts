import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { forgetOldDumps } from './dumps.ts'

test('the newest dumps stay, and whatever else people keep beside them', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'dumps-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  mkdirSync(join(folder, 'unpacked'))
  const dumps = ['6', '5', '4', '3', '2', '1']
  for (const name of dumps) writeFileSync(join(folder, name), '')
  for (const [age, name] of ['unpacked', ...dumps].entries()) utimesSync(join(folder, name), age, age)
  await forgetOldDumps(folder)
  expect(readdirSync(folder).sort()).toEqual(['1', '2', '3', '4', '5', 'unpacked'])
})
