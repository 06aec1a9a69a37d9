import path from 'node:path'
import { app, shell } from '@brondal/shell/index.ts'
import type { Subject } from '../requests/subject.ts'
import { getLogsDirectory, logToFile, pruneLogs } from './log-file.ts'

const LONGEST_FAULT = 4000

export const logging = {
  /** What went wrong on a server also stands in the log file. */
  lineLogged({ connectionId }, { level }, logged) {
    if (level === 'error' || level === 'warn') logToFile(level, `[verbindung ${connectionId}] ${logged}`)
  },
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
