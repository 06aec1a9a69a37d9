import { communityUrl, hasCommunity } from '@brondal/forum-trust/community-url.ts'
import type { Subject } from '../application/subject.ts'
import { openExternalLink } from '../windows/safe-links.ts'
import { closeUrlPreviews, openUrlPreview } from '../windows/web-pages.ts'

export const links = {
  requests: {
    'app.openExternal': (address) => openExternalLink(address),
    'app.getCommunityUrl': () => (hasCommunity() ? communityUrl() : ''),
    'app.openCommunityPage': () => openExternalLink(communityUrl()),
    'app.openUrlPreview': async (address) => {
      await openUrlPreview(address)
      return { ok: true }
    },
  },
  started: (_, signal) => signal.addEventListener('abort', closeUrlPreviews),
} satisfies Subject
