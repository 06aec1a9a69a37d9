import { t } from '../../i18n/app-locale.ts'
import type { DialogTable } from '../../windows/dialog.ts'

export const windows = {
  'app.openChannelEditWindow': {
    size: [820, 560],
    minimum: [560, 340],
    background: '#28282e',
    title: ({ mode, name }) =>
      mode === 'create'
        ? t('channelEdit.createTitle')
        : t('channelEdit.editTitle', { name: name?.trim() || '…' }),
    view: 'channel-edit',
    beginsWithField: true,
    parameters: ({ mode, channelId, parentChannelId, name }) => ({ mode, channelId, parentChannelId, name }),
    isBoundToTab: true,
  },
} satisfies DialogTable
