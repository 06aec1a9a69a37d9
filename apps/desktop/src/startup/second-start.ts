import { app, dialog } from '@brondal/shell/index.ts'
import { findInstance, type InstanceHangs } from '@brondal/shell/system/single-instance.ts'
import { t } from '../i18n/app-locale.ts'
import { readKeptLanguage } from '../settings/kept-language.ts'

/** The running instance has come to the front. From a stick, people may expect another application than that. */
export async function leaveToRunningInstance(): Promise<void> {
  if (process.env.PORTABLE_EXECUTABLE_DIR?.trim()) {
    await readKeptLanguage()()
    await dialog.showErrorBox(
      t('desktop.portableAlreadyRunningTitle'),
      t('desktop.portableAlreadyRunningBody'),
    )
  }
  await app.exit(0)
}

/** Asks people first: nobody else knows whether it is worth waiting for. When they keep it, this start ends. */
export async function endHangingInstance(hanging: InstanceHangs): Promise<void> {
  const folder = app.getPath('userData')
  const instance = findInstance(folder)
  if (!instance) throw hanging
  await readKeptLanguage()()
  const asked = dialog.showMessageBox({
    type: 'warning',
    title: t('common.warning'),
    message: t('start.hangs'),
    buttons: [t('start.endOther'), t('common.cancel')],
  })
  const { response } = await asked.catch(() => {
    throw hanging
  })
  if (response === 1) return app.exit(1)
  // It may have ended while they were reading.
  if (findInstance(folder) === instance) process.kill(instance, 'SIGKILL')
}
