/*
 * Describes the server list's dialog under the request that opens it.
 */
import { t } from '../i18n/app-locale.ts'
import type { DialogTable } from '../windows/dialog.ts'

export const windows = {
  'app.openServerListWindow': {
    size: [980, 620],
    minimum: [720, 420],
    background: '#23272e',
    // Translated when called, not when the module loads.
    title: () => t('serverList.windowTitle'),
    view: 'server-list',
    closesWithMainWindow: true,
  },
} satisfies DialogTable
