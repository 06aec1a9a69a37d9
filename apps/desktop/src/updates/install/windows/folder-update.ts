import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { app } from '@brondal/shell/index.ts'
import { t } from '../../../i18n/app-locale.ts'
import type { InstallSurroundings, PreparedUpdate } from '../../contract.ts'
import { prepareUpdateApplyLog } from '../apply-log.ts'
import { findPackagedInstallRoot, isInstallDirWritable } from '../client-files.ts'
import { confirmElevation, failWithBox } from '../elevation-question.ts'
import { needRoomFor } from '../room.ts'
import { inScriptFolder, writeScript } from '../script-folder.ts'
import { startInstaller } from '../start-installer.ts'
import { needOwnedRoot } from './owned-root.ts'
import { applyScript, copyScript, resolveWindowsPowerShellPath } from './scripts.ts'

const WITH_FILE = ['-NoProfile', '-WindowStyle', 'Hidden', '-ExecutionPolicy', 'Bypass', '-File']
/** Without it, PowerShell reads a script in the code page of the system. */
const BYTE_ORDER_MARK = '\uFEFF'

/** Has a script replace the install folder once we have ended. */
export async function updateWindowsFolder(
  { updateInstallerExecutable: Source }: PreparedUpdate,
  { mayEnd, exitForUpdate }: InstallSurroundings,
): Promise<void> {
  const Destination = findPackagedInstallRoot()
  needOwnedRoot(Destination)
  await needRoomFor(Source, Destination)
  const NeedsElevation = !(await isInstallDirWritable(Destination))
  if (NeedsElevation && !(await confirmElevation(Destination))) {
    console.info('[updater] elevation declined by user before apply')
    await failWithBox(t('desktop.updateElevationDenied'))
  }
  if (!(await mayEnd())) return

  const Log = await prepareUpdateApplyLog(app.getPath('userData'))
  console.info(`[updater] folder-update: ${Source} -> ${Destination} elevation=${NeedsElevation} log=${Log}`)
  await inScriptFolder(async (ScriptFolder) => {
    const CopyScript = join(ScriptFolder, 'copy.ps1')
    const script = join(ScriptFolder, 'apply.ps1')
    await writeScript(CopyScript, BYTE_ORDER_MARK + copyScript({ Source, Destination, Log }))
    await writeScript(
      script,
      BYTE_ORDER_MARK +
        applyScript({
          Destination,
          Log,
          AppExe: process.execPath,
          WaitPid: process.pid,
          NeedsElevation,
          CopyScript,
          ScriptFolder,
          ElevationDenied: t('desktop.updateElevationDenied'),
          UpdateFailed: t('updates.notInstalled', { log: Log }),
          UpdateFailedTitle: t('updater.failed'),
        }),
    )
    await startInstaller('PowerShell update helper', [resolveWindowsPowerShellPath(), ...WITH_FILE, script], {
      cwd: tmpdir(),
    })
  })
  await exitForUpdate()
}
