import type { ChannelDescriptionPreviewEvent } from '@brondal/shared/channel-description/records.ts'
import type { Subject } from '../store/subject.ts'

/** A description that somebody is writing in another window, as it would look. */
export const channelDescription: Subject<
  object,
  { channelDescriptionPreview: ChannelDescriptionPreviewEvent }
> = {
  windows: {
    'channel-description': {
      load: async () => (await import('./ChannelDescriptionWindow.tsx')).ChannelDescriptionWindow,
    },
  },

  dialogs: {
    channelDescriptionPreview: {
      load: async () => (await import('./ChannelDescriptionPreview.tsx')).ChannelDescriptionPreview,
    },
  },
  // The same id may be another server's channel now.
  connected: (_, get) => get().closeDialog('channelDescriptionPreview'),
  // It waits for its tab to be shown.
  eventsOfAllTabs: (_, get) => ({
    'app.channelDescriptionPreviewed': (preview) => {
      const { connectionId, channelId } = preview
      get().openDialog('channelDescriptionPreview', preview)
      if (!connectionId || connectionId === get().activeConnectionId) get().selectNode(channelId, 'channel')
    },
    'app.channelDescriptionPreviewCleared': () => get().closeDialog('channelDescriptionPreview'),
  }),
}
