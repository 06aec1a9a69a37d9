import path from 'node:path'
import { app, shell } from '@brondal/shell/index.ts'
import type { Subject } from '../application/subject.ts'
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
      const failure = await shell.openPath(getLogsDirectory() ?? path.join(app.getPath('userData'), 'logs'))
      if (failure) throw new Error(failure)
      return { ok: true }
    },
  },
} satisfies Subject
