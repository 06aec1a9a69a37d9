import { dirname } from 'node:path'
import { Failure } from '../../../i18n/failure.ts'
import type { InstallSurroundings, PreparedUpdate } from '../../contract.ts'
import { findPackagedInstallRoot } from '../client-files.ts'
import { normalizeWinPath, programFilesFolders, resolveSafeInstallTarget } from './owned-root.ts'
import { runWindowsScript, startElevatedScript } from './scripts.ts'

const DECLINED = 1223

/** Opens the setup program of the package. It waits for our end by itself. */
export async function runSetupProgram(
  { updateInstallerExecutable: program }: PreparedUpdate,
  { mayEnd, exitForUpdate }: InstallSurroundings,
): Promise<void> {
  const args = setupArguments(findPackagedInstallRoot())
  if (!(await mayEnd())) return
  console.info(`[updater] elevated launch: ${program} args=${JSON.stringify(args)}`)
  const { code, errors } = await runWindowsScript(startElevatedScript(program, args, dirname(program)))
  // People have just said so themselves: the updater window repeats it, and no other one has to.
  if (code === DECLINED) throw new Failure('desktop.updateElevationDenied')
  if (code !== 0) throw new Error(`The setup program did not start (exit ${code}): ${errors.trim()}`)
  await exitForUpdate()
}

/** The folder comes last and without quotes: the program takes all that follows for it. */
function setupArguments(
  installRoot: string,
  { owned, target } = resolveSafeInstallTarget(installRoot),
): string[] {
  const scope = resolveNsisInstallScopeArg(installRoot)
  if (owned) return ['--updated', scope]
  console.warn(`[updater] install root NOT owned: ${installRoot} - redirecting Setup to ${target}`)
  return ['--updated', scope, `/D=${target}`]
}

function resolveNsisInstallScopeArg(installRoot: string): string {
  const root = normalizeWinPath(installRoot)
  const isForAll = programFilesFolders().some((folder) =>
    `${root}\\`.startsWith(`${normalizeWinPath(folder)}\\`),
  )
  return isForAll ? '/allusers' : '/currentuser'
}
