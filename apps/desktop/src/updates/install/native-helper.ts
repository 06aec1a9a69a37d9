import { chmod, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { runProgram } from '@brondal/shell/system/run-program.ts'
import type { InstallSurroundings, PreparedUpdate } from '../contract.ts'
import { findPackagedInstallRoot } from './client-files.ts'
import { startInstaller } from './start-installer.ts'
import { needOwnedRoot } from './windows/owned-root.ts'

/** Some packages bring a program of their own that installs them. */
export async function runNativeHelper(
  { updateSourceDirectory: folder, updateInstallerExecutable: helper }: PreparedUpdate,
  { mayEnd, exitForUpdate }: InstallSurroundings,
): Promise<void> {
  const installRoot = findPackagedInstallRoot()
  if (process.platform === 'win32') needOwnedRoot(installRoot)
  const config = join(folder, 'update_install.json')
  await writeFile(config, JSON.stringify(helperConfig(installRoot), null, 2))
  if (!(await mayEnd())) return
  await chmod(helper, 0o755)
  const command: [string, ...string[]] = [helper, join(folder, 'update-log.txt'), config]
  if (process.platform === 'linux') await runToItsEnd(command)
  else await startInstaller('update installer', command, { cwd: dirname(process.execPath) })
  await exitForUpdate()
}

const helperConfig = (installRoot: string) => ({
  version: 1,
  backup: true,
  'backup-directory': `${installRoot}_backup`,
  'permission-test-directory': installRoot,
  callback_file: process.execPath,
  callback_argument_fail: '--no-single-instance --update-failed-new=',
  callback_argument_success: '--no-single-instance --update-succeed-new=',
  moves: [],
  locks: [{ 'error-id': 'main-exe-lock', filename: process.execPath, timeout: 10_000 }],
})

async function runToItsEnd([helper, ...args]: [string, ...string[]]): Promise<void> {
  const { code, errors } = await runProgram(helper, args)
  if (code !== 0) throw new Error(`Installer exited with code ${code} ${errors.trim()}`.trim())
}
