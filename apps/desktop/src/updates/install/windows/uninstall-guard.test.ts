import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { neutralizeForeignUninstallEntries } from './uninstall-guard.ts'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'reg-'))
  vi.stubEnv('PATH', folder + delimiter + process.env.PATH)
})
afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(folder, { recursive: true })
})

test.each([
  { when: 'is foreign', location: 'D:\\Tools', deleted: ['UninstallString', 'QuietUninstallString'] },
  { when: 'is our own', location: 'D:\\Games\\Brondal 2', deleted: [] },
  { when: 'is unknown', location: '', deleted: [] },
  // As a console writes "Jörg".
  { when: 'cannot be read', location: 'C:\\J\x94rg\\Brondal 2', deleted: [] },
])('an entry keeps its uninstall commands, unless its folder $when', async ({ location, deleted }) => {
  const values = { InstallLocation: location, UninstallString: '"D:\\x.exe" /S', QuietUninstallString: '' }
  const answer = Object.entries(values).map(([name, data]) => `    ${name}    REG_SZ    ${data}\r\n`)
  writeFileSync(join(folder, 'answer'), `\r\nHKEY_CURRENT_USER\\Software\r\n${answer.join('')}`, 'latin1')
  writeFileSync(join(folder, 'deleted'), '')
  // Only the user has such an entry.
  const script = `#!/bin/sh
    case $1$2 in
      queryHKCU*) cat '${folder}/answer' ;;
      delete*) echo "$4" >> '${folder}/deleted' ;;
      *) exit 1 ;;
    esac`
  writeFileSync(join(folder, 'reg.exe'), script, { mode: 0o755 })
  await neutralizeForeignUninstallEntries((path) => path === 'D:\\Games\\Brondal 2\\Brondal 2.exe')
  expect(readFileSync(join(folder, 'deleted'), 'utf8').split('\n').filter(Boolean)).toEqual(deleted)
})
