import { createRoot } from 'react-dom/client'
import { explainMissingApi } from './bridge/brondal.ts'
import { ConfirmDialogHost } from './dialogs/ConfirmDialogHost.tsx'
import { loadDialogs } from './dialogs/StoreDialogs.tsx'
import { I18nProvider } from './i18n/I18nProvider.tsx'
import { getStoredAppLocale, showLanguage, t } from './i18n/language.ts'
import { addIconSheet } from './icons/icon-sheet.ts'
import { followTyping } from './keyboard/typing.ts'
import { FaultBoundary } from './page/FaultBoundary.tsx'
import { isMainWindow } from './page/window-route.ts'
import { migrateStorageKeys } from './storage/migrate-keys.ts'
import { openClientStore } from './store/client-store.ts'
import { SUBJECTS } from './subjects.ts'
import { cleanCopies } from './text-input/copy-text.ts'
import { TextInputDialogHost } from './text-input/TextInputDialog.tsx'
import { followAppearance } from './theme/appearance.ts'
import { loadRoot } from './windows.tsx'
import './theme/theme.css'

explainMissingApi(() => t('api.unavailable'))
migrateStorageKeys(window.localStorage)
openClientStore(SUBJECTS)
const [Root] = await Promise.all([loadRoot(), showLanguage(getStoredAppLocale()), followAppearance()])
addIconSheet(document)
followTyping()
cleanCopies()

createRoot(document.getElementById('root')!).render(
  <I18nProvider>
    <FaultBoundary>
      <Root />
    </FaultBoundary>
    <TextInputDialogHost />
    <ConfirmDialogHost />
  </I18nProvider>,
)
if (isMainWindow()) requestIdleCallback(loadDialogs)
