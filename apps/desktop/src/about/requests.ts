import type { Subject } from '../requests/subject.ts'
import { getAboutInfo, loadAppVersion } from './about.ts'
import { getChangelog } from './changelog.ts'

/** What the application tells of itself. */
export const about = {
  requests: {
    'app.getVersion': () => loadAppVersion(),
    'app.getAboutInfo': (_, { application }) => getAboutInfo(application),
    'app.getChangelog': () => getChangelog(),
  },
} satisfies Subject
