import { createRoot } from 'react-dom/client'
import { FaultBoundary } from './app/FaultBoundary.tsx'
import { refuseHugeImages } from './app/huge-images.ts'
import { loadRoot } from './app/Root.tsx'
import { ConfirmDialogHost } from './dialogs/ConfirmDialogHost.tsx'
import { followTyping } from './hotkeys/typing.ts'
import { I18nProvider } from './i18n/I18nProvider.tsx'
import { getStoredAppLocale, showLanguage } from './i18n/language.ts'
import { addIconSheet } from './icons/icon-sheet.ts'
import { migrateStorageKeys } from './storage/migrate-keys.ts'
import { TextInputDialogHost } from './text-input/TextInputDialog.tsx'
import { followAppearance } from './theme/appearance.ts'
import './theme/theme.css'

migrateStorageKeys(window.localStorage)
followAppearance()
refuseHugeImages()
const [Root] = await Promise.all([loadRoot(), showLanguage(getStoredAppLocale())])
addIconSheet(document)
followTyping()

createRoot(document.getElementById('root')!).render(
  <I18nProvider>
    <FaultBoundary>
      <Root />
    </FaultBoundary>
    <TextInputDialogHost />
    <ConfirmDialogHost />
  </I18nProvider>,
)
