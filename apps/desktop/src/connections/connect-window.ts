import { t } from '../i18n/app-locale.ts'
import type { Dialog } from '../windows/dialog.ts'

export const CONNECT_WINDOW: Dialog<void> = {
  size: [660, 150],
  minimum: [560, 140],
  background: '#23272e',
  title: () => t('connect.title'),
  view: 'connect',
  beginsWithField: true,
  closesWithMainWindow: true,
}
