import { t } from '../i18n/app-locale.ts'
import type { DialogTable } from '../windows/dialog.ts'

export const windows = {
  'app.openSettingsWindow': {
    size: [1100, 720],
    minimum: [900, 520],
    background: '#23272e',
    title: () => t('settings.windowTitle'),
    view: 'settings',
    // People may have gone on to another page since: the address has to be a new one to bring this page back.
    parameters: (request) => (request?.page ? { page: request.page, asked: Date.now() } : {}),
  },
} satisfies DialogTable
