import type { Subject } from '../requests/subject.ts'
import { openExternalLink } from './safe-links.ts'

export const links = {
  requests: {
    'app.openExternal': (address) => openExternalLink(address),
    // The system's browser shows web pages, as long as there is no window of our own for them.
    'app.openUrlPreview': async (address) => {
      await openExternalLink(address)
      return { ok: true }
    },
  },
} satisfies Subject
