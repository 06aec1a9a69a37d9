import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { app, dialog } from '@brondal/shell/index.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Version } from '../../application/version.ts'
import type { PreparedUpdate } from '../contract.ts'
import { runInstall } from './run-install.ts'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'run-install-'))
  for (const name of ['client', 'tmp', 'tmp/brd2_update_1234567/linux-unpacked'])
    mkdirSync(join(folder, name), { recursive: true })
  writeFileSync(join(folder, 'tmp/brd2_update_1234567/linux-unpacked/brondal2'), 'new')
  vi.stubEnv('TMPDIR', join(folder, 'tmp'))
  vi.stubEnv('HOME', folder)
  vi.spyOn(app, 'isPackaged', 'get').mockReturnValue(true)
})
afterEach(() => {
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
  rmSync(folder, { recursive: true })
})

test.runIf(process.platform === 'linux').each([
  { when: 'people stay', stays: true },
  { when: 'the disk is full', root: '/proc', fails: /Für das Update fehlen \d+ MB/ },
  { when: 'the package has gone', program: 'nowhere', fails: /wurde nicht gefunden/, boxes: true },
  { when: 'it is of an unknown kind', kind: 'appimage', fails: /konnte nicht gestartet werden/, boxes: true },
] as const)('nothing ends and nothing is left over when $when', async (attempt) => {
  const { root = join(folder, 'client'), program = 'linux-unpacked', kind = 'folder-update' } = attempt
  vi.spyOn(app, 'getResourcesPath').mockReturnValue(join(root, 'resources'))
  const box = vi.spyOn(dialog, 'showErrorBox').mockResolvedValue()
  const exitForUpdate = vi.fn(async () => {})
  const updateSourceDirectory = join(folder, 'tmp/brd2_update_1234567')
  const update: PreparedUpdate = {
    version: new Version(2, 0, 1),
    updateSourceDirectory,
    updateInstallerExecutable: join(updateSourceDirectory, program),
    installerType: kind,
  }
  const installed = runInstall(update, { log() {}, mayEnd: async () => !('stays' in attempt), exitForUpdate })
  if ('fails' in attempt) await expect(installed).rejects.toThrow(attempt.fails)
  else await installed
  expect(exitForUpdate).not.toHaveBeenCalled()
  expect(box).toHaveBeenCalledTimes('boxes' in attempt ? 1 : 0)
  expect(readdirSync(join(folder, 'tmp'))).toEqual([])
})
