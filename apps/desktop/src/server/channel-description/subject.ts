import type { ServerSubject } from '../../session/subject.ts'
import { broadcast } from '../../windows/broadcast.ts'
import { closeDescriptionWindow, openDescriptionWindow, shownDescription } from './window.ts'

/** The window in which people write a description, for the server or for the window that edits the whole channel. */
export const channelDescription = {
  requests: {
    'app.openChannelDescriptionWindow': async (request, call) => {
      await openDescriptionWindow(request, call)
      return { ok: true }
    },
    'app.getChannelDescriptionState': shownDescription,
    'app.applyChannelDescription': (applied) => {
      broadcast('app.channelDescriptionApplied', applied)
      closeDescriptionWindow()
      return { ok: true }
    },
    'app.previewChannelDescription': (preview) => {
      broadcast('app.channelDescriptionPreviewed', preview)
      return { ok: true }
    },
    'app.clearChannelDescriptionPreview': () => {
      broadcast('app.channelDescriptionPreviewCleared', undefined)
      return { ok: true }
    },
  },
} satisfies ServerSubject
