import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { syncLinuxLegacyDesktopEntry } from './desktop-entry.ts'

let folder: string
let systemFile: string
let override: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'entry-'))
  systemFile = join(folder, 'quorvelle2.desktop')
  override = join(folder, 'data/applications/quorvelle2.desktop')
  mkdirSync(join(folder, 'data/applications'), { recursive: true })
  writeFileSync(join(folder, 'quorvelle2'), '')
  writeFileSync(systemFile, SYSTEM_ENTRY)
})
afterEach(() => rmSync(folder, { recursive: true }))

const sync = () =>
  syncLinuxLegacyDesktopEntry(join(folder, 'brondal2'), { dataHome: join(folder, 'data'), systemFile })

const SYSTEM_ENTRY = `# Quorvelle
[Desktop Entry]
Name=Quorvelle 2
Name[de]=Quorvelle
Comment[de]=Mit quorvelle reden, auf MyQuorvelle
Icon=quorvelle2
Exec="/opt/Quorvelle \\"2\\" \\\\o/quorvelle2" %U
TryExec=old
StartupWMClass=old

[Desktop Action Mute]
Name=Mute Quorvelle
Exec=quorvelle2 --mute
`

test("menus show today's name for an entry of before", () => {
  sync()
  expect(readFileSync(override, 'utf8')).toBe(`# Quorvelle
[Desktop Entry]
Name=Brondal 2
Name[de]=Brondal 2
Comment[de]=Mit brondal reden, auf myBrondal
Icon=quorvelle2
Exec="/opt/Quorvelle \\"2\\" \\\\o/quorvelle2" %U
StartupWMClass=Brondal 2
TryExec=/opt/Quorvelle "2" \\\\o/quorvelle2
X-Brondal-LegacyOverride=true

[Desktop Action Mute]
Name=Mute Brondal
Exec=quorvelle2 --mute
`)
  const { ino } = statSync(override)
  sync()
  expect(statSync(override).ino).toBe(ino)
  rmSync(systemFile)
  sync()
  expect(existsSync(override)).toBe(false)
})

test('an entry of the user, and an install without the former program, stay as they are', () => {
  writeFileSync(override, 'mine')
  sync()
  expect(readFileSync(override, 'utf8')).toBe('mine')
  rmSync(override)
  rmSync(join(folder, 'quorvelle2'))
  sync()
  expect(existsSync(override)).toBe(false)
})
