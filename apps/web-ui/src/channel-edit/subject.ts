import type { Subject } from '../store/subject.ts'

/** Making and changing channels. */
export const channelEdit: Subject<object> = {
  windows: {
    'channel-edit': {
      belongsToTab: true,
      load: async () => (await import('./ChannelEditDialog.tsx')).ChannelEditDialog,
    },
  },
}
