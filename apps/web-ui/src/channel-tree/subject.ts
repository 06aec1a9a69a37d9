import type { Subject } from '../store/subject.ts'

/** The channel tree in a window of its own. */
export const channelTree: Subject<object> = {
  windows: {
    'channel-tree': {
      hasHotkeys: true,
      load: async () => (await import('./ChannelTreeWindow.tsx')).ChannelTreeWindow,
    },
  },
}
