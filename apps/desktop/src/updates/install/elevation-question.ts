import { dialog } from '@brondal/shell/index.ts'
import { t } from '../../i18n/app-locale.ts'
import { UpdateUserNotifiedError } from '../contract.ts'

/** Tells people why the system is about to ask them for a password. Answers whether they go on. */
export async function confirmElevation(installRoot: string): Promise<boolean> {
  const { response } = await dialog.showMessageBox({
    type: 'info',
    title: t('desktop.updaterWindowTitle'),
    message: t('desktop.updateElevationRequired'),
    detail: t('desktop.updateElevationRequiredDetail', { path: installRoot }),
    buttons: [t('common.continue'), t('common.cancel')],
    defaultId: 0,
    cancelId: 1,
  })
  return response === 0
}

/** Ends the update with a text that people have read. */
export async function failWithBox(text: string): Promise<never> {
  await dialog.showErrorBox(t('updater.failed'), text)
  throw new UpdateUserNotifiedError(text)
}
