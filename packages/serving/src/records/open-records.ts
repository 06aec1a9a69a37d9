import { basename, dirname } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import { connectPort } from '@brondal/threads/port.ts'
import { startThread } from '@brondal/threads/start-thread.ts'
import { readKeptFile } from '../kept-file.ts'
import type { DatabaseThread, DatabaseThreadNews } from './database-thread.ts'
import { createRows, type Parts } from './rows.ts'

/**
 * What a server has kept in a database, and how to go on with that. No other server gets at it meanwhile. `empty` has each
 * part as it is while nothing is in it. Where there is no database yet, an older server may have left a file of JSON.
 */
export async function openRecords<Kept extends object>(
  file: string,
  empty: Parts,
  readOld: (text: string) => Kept,
  log: (text: string) => void,
) {
  const { worker, end } = startThread(new URL('database-thread.ts', import.meta.url), 'database')
  const hasEnded = new Promise((resolve) => worker.once('exit', resolve))
  worker.on('error', (error) => log(`the thread of the database has failed: ${error.stack}`))
  const database = connectPort<DatabaseThread>(worker, { logged: log } satisfies DatabaseThreadNews).ask

  async function close(): Promise<void> {
    await database.close().catch((error) => log(`the database has not closed in order: ${error}`))
    end()
    await hasEnded
  }

  try {
    const saved = await database.open(file)
    if (saved === 'taken') {
      throw Object.assign(new Error(`Another server has the folder ${dirname(file)}.`), { code: 'EBUSY' })
    }
    const { kept, changes } = createRows(saved, empty)
    const isNew = saved.length === 0
    const oldFile = file.replace(/\.db$/, '.json')
    const old = isNew ? await readKeptFile(oldFile, readOld) : undefined
    if (old && !isDeepStrictEqual(old, empty))
      log(`${basename(file)} takes over from ${basename(oldFile)}, which stays as it is, in ${dirname(file)}`)
    return {
      /** Nothing where all is new. */
      kept: isNew ? old : (kept as Kept),
      changes,
      write: database.write,
      /** Leaves nothing of what has been deleted. */
      clean: database.clean,
      close,
    }
  } catch (error) {
    await close()
    throw error
  }
}
