import path from 'node:path'
import { app, shell } from '@brondal/shell/index.ts'
import { getLogsDirectory } from '../logging/log-file.ts'
import { getAboutInfo } from '../services/about.ts'
import type { AppServices } from '../services/app-services.ts'
import { getChangelog } from '../services/changelog.ts'
import { openExternalLink } from '../windows/safe-links.ts'
import type { RequestHandlers } from './register.ts'

/** What the application tells of itself, and what it opens with the system's programs. */
export const applicationHandlers = (services: AppServices) =>
  ({
    'app.getVersion': () => services.version,
    'app.getAboutInfo': () => getAboutInfo(services),
    'app.getChangelog': () => getChangelog(),

    'app.openExternal': (address) => openExternalLink(address),
    // The system's browser shows web pages, as long as there is no window of our own for them.
    'app.openUrlPreview': async (address) => {
      await openExternalLink(address)
      return { ok: true }
    },
    'app.openLogsFolder': async () => {
      const failure = await shell.openPath(getLogsDirectory() ?? path.join(app.getPath('userData'), 'logs'))
      if (failure) throw new Error(failure)
      return { ok: true }
    },
  }) satisfies RequestHandlers
