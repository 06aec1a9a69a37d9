import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, relative } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { resolvePortableInstallerPath } from './portable-installer.ts'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'portable-'))
  mkdirSync(join(folder, 'resources/installer'), { recursive: true })
})
afterEach(() => rmSync(folder, { recursive: true }))

const [own, older, former, wanted] = [
  'resources/installer/Brondal2-Setup.exe',
  'Brondal2-Setup-2.0.0.exe',
  'Quorvelle2-Setup-1.9.0.exe',
  'Quorvelle2-Setup-2.1.0.exe',
]

test.each([
  { files: [], opens: undefined },
  { files: ['Brondal2-Setup-.exe', 'Setup.exe'], opens: undefined },
  { files: [former, older], opens: older },
  { files: [older, wanted], opens: wanted },
  { files: [older, wanted, own], opens: own },
])('version 2.1.0 on a stick with $files installs $opens', ({ files, opens }) => {
  for (const file of files) writeFileSync(join(folder, file!), '')
  const places = { portableDir: folder, resourcesPath: join(folder, 'resources') }
  const found = resolvePortableInstallerPath('2.1.0', places)
  expect(found && relative(folder, found)).toBe(opens)
})
