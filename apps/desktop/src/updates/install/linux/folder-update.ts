/*
 * Replaces a Linux install folder by way of two bash scripts, since the running client has to end
 * first. All that may need an answer from people is settled while the client still runs; then the
 * log is prepared, the scripts are written and the helper is started, and last of all the client
 * exits. The helper gets this process's id to wait for, and a run id under which it logs its
 * result for the next start of the client.
 */
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { app } from '@brondal/shell/index.ts'
import { t } from '../../../i18n/app-locale.ts'
import type { InstallSurroundings, PreparedUpdate } from '../../contract.ts'
import { prepareUpdateApplyLog } from '../apply-log.ts'
import { findPackagedInstallRoot } from '../client-files.ts'
import { confirmElevation, failWithBox } from '../elevation-question.ts'
import { needRoomFor } from '../room.ts'
import { inScriptFolder, writeScript } from '../script-folder.ts'
import { startInstaller } from '../start-installer.ts'
import {
  isLinuxElevationAvailable,
  isPathInside,
  type LinuxElevationDecision,
  resolveLinuxInstallElevation,
} from './elevation.ts'
import { buildLinuxFolderCopyScript, buildLinuxFolderUpdateHelperScript } from './scripts.ts'

/** Has a script replace the install folder once we have ended. */
export async function updateLinuxFolder(
  { updateSourceDirectory, updateInstallerExecutable: src }: PreparedUpdate,
  { mayEnd, exitForUpdate }: InstallSurroundings,
): Promise<void> {
  const dst = findPackagedInstallRoot()
  await needRoomFor(src, dst)
  const decision = await resolveLinuxInstallElevation(dst)
  // Throws when people refuse an elevation that is a must, which is before the client is asked to
  // end.
  const needsElevation = await mayElevate(decision, dst)
  // A no leaves nothing behind: neither the log nor a script has been prepared yet.
  if (!(await mayEnd())) return

  const updateLog = await prepareUpdateApplyLog(app.getPath('userData'))
  // The log's reader matches results to their start by this id and takes it up to the next blank,
  // so it must not contain any.
  const runId = String(Date.now())
  console.info(
    `[updater] folder-update: ${src} -> ${dst} run=${runId} elevation=${needsElevation} (${decision.reason}) log=${updateLog}`,
  )
  await inScriptFolder(async (scriptDir) => {
    const copyScript = join(scriptDir, 'copy.sh')
    const updateScript = join(scriptDir, 'apply.sh')
    await writeScript(
      copyScript,
      buildLinuxFolderCopyScript({ src, dst, fixOwnership: decision.fixOwnership }),
    )
    // The messages are passed already translated, because the client is gone when the script shows
    // them. After a declined repair `needsElevation` is false, and the elevation is then not
    // marked as optional either.
    await writeScript(
      updateScript,
      buildLinuxFolderUpdateHelperScript({
        src,
        dst,
        appExe: process.execPath,
        copyScript,
        scriptDir,
        updateLog,
        runId,
        extractRoot: resolveExtractRoot(updateSourceDirectory, src),
        waitPid: process.pid,
        needsElevation,
        elevationOptional: needsElevation && decision.elevationOptional,
        messages: {
          elevationDenied: t('desktop.updateElevationDenied'),
          updateFailedTitle: t('updater.failed'),
          updateFailed: t('updates.notInstalled', { log: updateLog }),
        },
      }),
    )
    // Started from the temporary folder, so that the helper does not have the folder it replaces
    // as its working directory.
    await startInstaller('Linux update helper', ['/bin/bash', updateScript], { cwd: tmpdir() })
  })
  // Reached only once the helper has started: if that throws, the client stays open.
  await exitForUpdate()
}

/** Whether the copy runs as root. Fails when it has to and may not. */
async function mayElevate(
  { needsElevation, elevationOptional }: LinuxElevationDecision,
  path: string,
): Promise<boolean> {
  if (!needsElevation) return false
  // An optional elevation is only proposed when pkexec was found, so it needs no second look.
  if (!elevationOptional && !isLinuxElevationAvailable()) {
    console.warn(
      `[updater] ${path} needs the administrator, but there is no pkexec, and no sudo with a dialog`,
    )
    return failWithBox(t('desktop.updateElevationUnavailable', { path }))
  }
  if (await confirmElevation(path)) return true
  console.info('[updater] elevation declined by user before apply')
  // Declining a repair just means copying without root. Declining an elevation that is a must ends
  // the update, as `failWithBox` always throws.
  return elevationOptional ? false : failWithBox(t('desktop.updateElevationDenied'))
}

/** What the script may delete in the end: only what we have unpacked ourselves. */
const resolveExtractRoot = (folder: string, payload: string): string | null =>
  basename(folder).startsWith('brd2_update_') && isPathInside(payload, folder) ? folder : null
