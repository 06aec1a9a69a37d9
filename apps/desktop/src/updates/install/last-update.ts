import { appendFile } from 'node:fs/promises'
import { app, dialog } from '@brondal/shell/index.ts'
import { resolveProtocolClientVersion } from '../../application/build-stamp.ts'
import { t } from '../../i18n/app-locale.ts'
import {
  formatUpdateApplyAck,
  readLastUpdateApplyRun,
  type UpdateApplyOutcome,
  updateApplyLogPath,
} from './apply-log.ts'

/** Tells people once that the last update has failed: nobody may have sat there when its script said so. */
export async function tellOfLastUpdate(): Promise<void> {
  if (process.platform !== 'linux' || !app.isPackaged) return
  const log = updateApplyLogPath(app.getPath('userData'))
  await reportLinuxUpdateApplyOutcome(log, process.argv.includes('--updated'), (outcome) => {
    const text = failureText(outcome, log)
    console.error(`[updater] ${text}`)
    return dialog.showErrorBox(t('updater.failed'), text)
  })
}

export async function reportLinuxUpdateApplyOutcome(
  logPath: string,
  wasUpdated: boolean,
  onFailure: (outcome: UpdateApplyOutcome) => unknown,
): Promise<void> {
  const outcome = await readLastUpdateApplyRun(logPath)
  if (!outcome) {
    if (wasUpdated) console.warn(`[updater] started with --updated but ${logPath} has no helper run`)
    return
  }
  const { runId, mode, status, code = '?', stage = '?' } = outcome
  if (status === 'ok' && wasUpdated)
    console.info(`[updater] update helper run ${runId} (${mode}) finished OK`)
  if (!outcome.report) return
  console.warn(
    `[updater] last update helper run ${runId} (${mode}) ${status} code=${code} stage=${stage} — see ${logPath}`,
  )
  await onFailure(outcome)
  // On a full disk, people hear of it once more.
  await appendFile(logPath, formatUpdateApplyAck(runId)).catch(() => {})
}

function failureText({ status, stage }: UpdateApplyOutcome, log: string): string {
  if (stage === 'auth') return t('desktop.updateElevationDenied')
  if (status === 'failed') return t('updates.notInstalled', { log })
  // It may have been killed before or after its last step.
  return t('updates.cutOff', { version: resolveProtocolClientVersion(), log })
}
