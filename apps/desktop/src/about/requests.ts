import type { Subject } from '../requests/subject.ts'
import { getAboutInfo } from './about.ts'
import { getChangelog } from './changelog.ts'

/** What the application tells of itself. */
export const about = {
  requests: {
    'app.getVersion': (_, { services }) => services.version,
    'app.getAboutInfo': (_, { services }) => getAboutInfo(services),
    'app.getChangelog': () => getChangelog(),
  },
} satisfies Subject
