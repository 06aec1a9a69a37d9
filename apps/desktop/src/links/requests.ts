import { communityUrl } from '@brondal/forum-trust/community-url.ts'
import type { Subject } from '../requests/subject.ts'
import { openExternalLink } from './safe-links.ts'
import { openUrlPreview } from './web-pages.ts'

export const links = {
  requests: {
    'app.openExternal': (address) => openExternalLink(address),
    'app.openCommunityPage': () => openExternalLink(communityUrl()),
    'app.openUrlPreview': async (address) => {
      await openUrlPreview(address)
      return { ok: true }
    },
  },
} satisfies Subject
