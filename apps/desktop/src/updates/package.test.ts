import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { Version } from '../application/version.ts'
import { inspectPackage } from './package.ts'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'package-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

const LINUX = ['linux-unpacked/brondal2', 'linux-unpacked/resources/app.js']
const WINDOWS = ['win-unpacked/Brondal 2.exe', 'win-unpacked/resources/app.js']

function pack(files: string[], stamps: Record<string, object> = {}) {
  const contents = { ...Object.fromEntries(files.map((file) => [file, ''])), ...stamps }
  for (const [file, content] of Object.entries(contents)) {
    mkdirSync(join(folder, dirname(file)), { recursive: true })
    writeFileSync(join(folder, file), JSON.stringify(content))
  }
}

test.each([
  { on: 'linux', files: [...LINUX, 'Brondal2-2.0.1.AppImage'], kind: 'folder-update', at: 'linux-unpacked' },
  {
    on: 'linux',
    files: ['a/Brondal2-a.AppImage', 'Quorvelle2.AppImage'],
    kind: 'appimage',
    at: 'Quorvelle2.AppImage',
  },
  {
    on: 'linux',
    files: [...LINUX, 'tools/Update-Installer'],
    kind: 'native-updater',
    at: 'tools/Update-Installer',
  },
  { on: 'win32', files: [...WINDOWS, ...LINUX], kind: 'folder-update', at: 'win-unpacked' },
  {
    on: 'win32',
    files: [...WINDOWS, 'a/Brondal2-Setup-9.exe', 'Quorvelle2-Setup.exe', 'brondal2-setup.exe'],
    kind: 'setup-installer',
    at: 'brondal2-setup.exe',
  },
])('on $on, "$at" installs a package of $files', async ({ on, files, kind, at }) => {
  pack(files)
  expect(await inspectPackage(folder, new Version(2, 0, 0), on)).toEqual({
    installerType: kind,
    updateInstallerExecutable: join(folder, at),
  })
})

const stamp = (major: number, patch: number) => ({ clientVersion: { major, minor: 0, patch } })

type Refused = {
  what: string
  files?: string[]
  stamps?: Record<string, object>
  link?: string
  refusal: string
}

test.each<Refused>([
  { what: 'with a link out of it', link: '../../etc/passwd', refusal: 'updates.holdsLink' },
  { what: 'for another system', files: WINDOWS, refusal: 'updates.otherSystem' },
  { what: 'of something else', files: ['readme.txt'], refusal: 'updates.noClient' },
  { what: 'without the resources', files: ['linux-unpacked/brondal2'], refusal: 'updates.noClient' },
  { what: 'that is not newer', stamps: { 'app-info.json': stamp(2, 0) }, refusal: 'updates.wrongVersion' },
  {
    what: 'of the next product',
    stamps: { 'linux-unpacked/app-info.json': stamp(3, 0), 'app-info.json': stamp(2, 1) },
    refusal: 'updates.wrongVersion',
  },
])('a package $what is refused', async ({ files = LINUX, stamps, link, refusal }) => {
  pack(files, stamps)
  if (link) symlinkSync(link, join(folder, 'linux-unpacked/link'))
  await expect(inspectPackage(folder, new Version(2, 0, 0), 'linux')).rejects.toMatchObject({ key: refusal })
})
