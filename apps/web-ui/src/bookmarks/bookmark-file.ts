/*
 * Exports the bookmarks to a JSON file and imports them from one through the bridge, which is
 * given just the path. Both run inside `tellOutcome`: a returned text becomes an event, a failure
 * becomes an error event, and undefined ends without a word.
 */
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { askToConfirm } from '../dialogs/confirm.ts'
import { t } from '../i18n/language.ts'
import { useClientStore } from '../store/client-store.ts'

const filters = [{ name: 'JSON', extensions: ['json'] }]

export const exportBookmarks = () =>
  tellOutcome(async () => {
    const { bookmarks } = useClientStore.getState()
    const hasPasswords = bookmarks.some(({ password, channelPassword }) => password || channelPassword)
    const question = t('bookmarks.exportPasswords')
    // A server or channel password in a single bookmark is enough to ask. A refusal ends the
    // export before a path is chosen.
    if (hasPasswords && !(await askToConfirm({ question, act: t('common.export') }))) return
    const path = await brondalInvoke('app.showSaveDialog', {
      title: t('bookmarks.exportTitle'),
      defaultPath: 'brondal-bookmarks.json',
      filters,
    })
    if (!path) return
    await brondalInvoke('bookmarks.exportFile', path)
    return t('bookmarks.exported')
  })

export const importBookmarks = () =>
  tellOutcome(async () => {
    const path = await brondalInvoke('app.showOpenDialog', { title: t('bookmarks.importTitle'), filters })
    if (typeof path !== 'string') return
    // The answer replaces the whole list. Drafts are kept apart from it, so unsaved changes
    // survive an import.
    useClientStore.setState({ bookmarks: await brondalInvoke('bookmarks.importFile', path) })
    return t('bookmarks.imported')
  })

/** People who choose no file after all read nothing. */
async function tellOutcome(act: () => Promise<string | undefined>): Promise<void> {
  const { pushLocalEvent } = useClientStore.getState()
  try {
    const done = await act()
    if (done) pushLocalEvent(done)
  } catch (error) {
    pushLocalEvent(errorText(error), 'error')
  }
}
