import { resolveProtocolClientVersion } from '../application/build-stamp.ts'
import type { Subject } from '../application/subject.ts'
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
