import { t } from '../../i18n/app-locale.ts'
import type { DialogTable } from '../../windows/dialog.ts'

export const windows = {
  'app.openServerEditWindow': {
    size: [820, 560],
    minimum: [560, 340],
    background: '#28282e',
    title: () => t('serverEdit.windowTitle'),
    view: 'server-edit',
    isBoundToTab: true,
    closesWithMainWindow: true,
  },
} satisfies DialogTable
