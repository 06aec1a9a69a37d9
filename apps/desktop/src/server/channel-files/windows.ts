import { t } from '../../i18n/app-locale.ts'
import type { DialogTable } from '../../windows/dialog.ts'

export const windows = {
  'app.openChannelFilesWindow': {
    size: [900, 620],
    minimum: [640, 420],
    background: '#1a1a1a',
    title: ({ channelName: channel, pickAudioForBotId }) =>
      t(pickAudioForBotId ? 'channelFiles.pickTitle' : 'channelFiles.windowTitle', { channel }),
    view: 'channel-files',
    parameters: ({ channelId, channelName, pickAudioForBotId }) => {
      return { channelId, channelName, pickAudioForBotId }
    },
    isBoundToTab: true,
  },
} satisfies DialogTable
