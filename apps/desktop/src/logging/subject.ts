import path from 'node:path'
import { app, shell } from '@brondal/shell/index.ts'
import type { Subject } from '../application/subject.ts'
import { Failure } from '../i18n/failure.ts'
import { getLogsDirectory, pruneLogs } from './log-file.ts'

const LONGEST_FAULT = 4000

export const logging = {
  started: pruneLogs,
  requests: {
    'app.logPageFault': (text) => {
      console.error('[page]', text.slice(0, LONGEST_FAULT))
      return { ok: true }
    },
    'app.openLogsFolder': async () => {
      const folder = getLogsDirectory() ?? path.join(app.getPath('userData'), 'logs')
      if (await shell.openPath(folder)) throw new Failure('theme.folderNotOpened', { path: folder })
      return { ok: true }
    },
  },
} satisfies Subject
