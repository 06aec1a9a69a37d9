import { text } from '../settings/kinds.ts'
import type { Subject } from '../store/subject.ts'

const SETTINGS = {
  'brd2.fileBrowser.downloadDir': text(),
}

/** The files of a channel. */
export const channelFiles: Subject<object, object, typeof SETTINGS> = {
  settings: SETTINGS,
  windows: {
    'channel-files': {
      belongsToTab: true,
      load: async () => (await import('./ChannelFilesWindow.tsx')).ChannelFilesWindow,
    },
  },
}
