import { BrowserWindow, dialog } from '@brondal/shell/index.ts'
import { t } from '../i18n/app-locale.ts'

/** Windows in which people have begun something that only their pages know. */
const unsaved = new WeakSet<BrowserWindow>()
const asking = new WeakSet<BrowserWindow>()

export function noteUnsaved(window: BrowserWindow, isUnsaved: boolean): void {
  if (isUnsaved) unsaved.add(window)
  else unsaved.delete(window)
}

/** Asks people before a window loses what they have begun in it. Where there is nothing, it answers true at once. */
export async function mayLoseUnsaved(window: BrowserWindow): Promise<boolean> {
  if (!unsaved.has(window)) return true
  window.show()
  if (asking.has(window)) return false
  asking.add(window)
  const { response } = await dialog
    .showMessageBox(window, {
      type: 'question',
      title: t('common.unsavedChanges'),
      message: t('dialogs.discardChanges'),
      buttons: [t('dialogs.discard'), t('common.cancel')],
      defaultId: 1,
      cancelId: 1,
    })
    .finally(() => asking.delete(window))
  return response === 0
}

/** The same for all windows, before the program ends. */
export async function mayLoseAllUnsaved(): Promise<boolean> {
  for (const window of BrowserWindow.getAllWindows()) if (!(await mayLoseUnsaved(window))) return false
  return true
}

/** The same whenever this window would close. */
export function askBeforeClose(window: BrowserWindow): void {
  window.on('close', async (event) => {
    if (!unsaved.has(window)) return
    event.preventDefault()
    if (await mayLoseUnsaved(window)) window.destroy()
  })
}
