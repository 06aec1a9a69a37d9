import { app, dialog } from '@brondal/shell/index.ts'
import { setAppLocaleFromSystem, t } from '../i18n/app-locale.ts'

/** The running instance has come to the front. From a stick, people may expect another application than that. */
export async function leaveToRunningInstance(): Promise<void> {
  if (process.env.PORTABLE_EXECUTABLE_DIR?.trim()) {
    await setAppLocaleFromSystem(app.getLocale())
    await dialog.showErrorBox(
      t('desktop.portableAlreadyRunningTitle'),
      t('desktop.portableAlreadyRunningBody'),
    )
  }
  await app.exit(0)
}
