import type { Subject } from '../requests/subject.ts'
import { resolveProtocolClientVersion } from '../updates/build-stamp.ts'
import { getAboutInfo } from './about.ts'
import { getChangelog } from './changelog.ts'

/** What the application tells of itself. */
export const about = {
  requests: {
    'app.getVersion': () => resolveProtocolClientVersion(),
    'app.getAboutInfo': (_, { application }) => getAboutInfo(application),
    'app.getChangelog': () => getChangelog(),
  },
} satisfies Subject
