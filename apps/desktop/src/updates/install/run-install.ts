import { access, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import {
  type InstallerType,
  type InstallSurroundings,
  type PreparedUpdate,
  type RunInstall,
  UpdateUserNotifiedError,
} from '../contract.ts'
import { failWithBox } from './elevation-question.ts'
import { updateLinuxFolder } from './linux/folder-update.ts'
import { runNativeHelper } from './native-helper.ts'
import { startInstaller } from './start-installer.ts'
import { updateWindowsFolder } from './windows/folder-update.ts'
import { runSetupProgram } from './windows/setup-program.ts'

/** Replaces this client by the one in a package, in the way that the package and the system ask for. */
export const runInstall: RunInstall = async (update, surroundings) => {
  const { installerType, updateInstallerExecutable: path, updateSourceDirectory } = update
  // The next try loads it anew.
  const discard = () => rm(updateSourceDirectory, { recursive: true, force: true }).catch(() => {})
  const mayEnd = async () => {
    const goes = await surroundings.mayEnd()
    if (!goes) await discard()
    return goes
  }
  console.info(`[updater] installing ${update.version}, ${installerType}: ${path}`)
  try {
    await access(path).catch(() => failWithBox(t('desktop.updateInstallerMissing', { path })))
    await wayOf(installerType)(update, { ...surroundings, mayEnd })
  } catch (error) {
    await discard()
    console.error('[updater] failed to start installer:', error)
    // These say what people can do. The others are for the log.
    if (error instanceof UpdateUserNotifiedError || error instanceof Failure) throw error
    await failWithBox(t('desktop.updateInstallerStartFailed'))
  }
}

function wayOf(installerType: InstallerType): RunInstall {
  if (installerType === 'native-updater') return runNativeHelper
  const isFolder = installerType === 'folder-update'
  if (process.platform === 'linux') return isFolder ? updateLinuxFolder : refuse
  if (process.platform === 'win32') return isFolder ? updateWindowsFolder : runSetupProgram
  return openInstaller
}

/** An AppImage replaces no folder. */
function refuse({ installerType }: PreparedUpdate): never {
  throw new Error(`This client cannot install the kind "${installerType}".`)
}

async function openInstaller(
  { updateInstallerExecutable: program }: PreparedUpdate,
  { mayEnd, exitForUpdate }: InstallSurroundings,
): Promise<void> {
  if (!(await mayEnd())) return
  await startInstaller('update installer', [program], { cwd: dirname(process.execPath) })
  await exitForUpdate()
}
