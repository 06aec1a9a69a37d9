import { closeSync, copyFileSync, existsSync, mkdirSync, openSync, renameSync, statSync } from 'node:fs'
import { dirname } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import type { Row } from './rows.ts'

export type Database = Omit<ReturnType<typeof openDatabase>, 'rows'>

/** Whether an error says that another server has the folder. */
export const isTaken = (error: unknown) => codeOf(error) === 5

const COPY_EVERY_MS = 600_000
/** A server that is about to end may still have the folder. */
const FREE_WITHIN_MS = 1000
const [CORRUPT, NO_DATABASE] = [11, 26]

/** Each file has one server at a time. */
export function openDatabase(file: string, log: (text: string) => void) {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 })
  const copy = file.replace(/\.db$/, '-copy.db')
  const { database, rows } = openWhole(file, copy, log)
  const put = database.prepare('INSERT OR REPLACE INTO rows (number, part, text) VALUES (?, ?, ?)')
  const remove = database.prepare('DELETE FROM rows WHERE number = ?')
  let copiedAt = -Infinity
  /** Runs while there is something that the copy does not have. */
  let nextCopy: NodeJS.Timeout | undefined

  return {
    rows,

    /** All of them, or none. */
    write(changed: Row[]): void {
      database.exec('BEGIN')
      try {
        for (const { number, part, text } of changed) {
          if (text === null) remove.run(number)
          else put.run(number, part, text)
        }
        database.exec('COMMIT')
      } catch (error) {
        if (database.isTransaction) database.exec('ROLLBACK')
        throw error
      }
      nextCopy ??= setTimeout(makeCopy, Math.max(0, copiedAt + COPY_EVERY_MS - performance.now()))
    },

    /** Now and then a bit of what was deleted stays between the rows, and all of it in the last copy. */
    clean(): void {
      database.exec('VACUUM')
      makeCopy()
    },

    close(): void {
      if (nextCopy) makeCopy()
      clearTimeout(nextCopy)
      database.close()
    },
  }

  function makeCopy(): void {
    copiedAt = performance.now()
    clearTimeout(nextCopy)
    nextCopy = undefined
    try {
      closeSync(openSync(`${copy}.new`, 'w', 0o600))
      database.prepare('VACUUM INTO ?').run(`${copy}.new`)
      renameSync(`${copy}.new`, copy)
    } catch (error) {
      // It is empty now, and the next one takes its place.
      log(`There is no new copy of ${file}: ${error}`)
      nextCopy = setTimeout(makeCopy, COPY_EVERY_MS)
    }
  }
}

/** Goes on with the copy where the file is damaged, or empty all of a sudden. */
function openWhole(file: string, copy: string, log: (text: string) => void) {
  try {
    const opened = openFile(file)
    if (opened.rows.length > 0 || !existsSync(copy) || countRows(copy) === 0) return opened
    opened.database.close()
  } catch (error) {
    if (!isDamaged(error)) throw error
    if (!existsSync(copy)) {
      throw new Error(`${file} is damaged, and there is no copy. To begin anew, take it away.`, {
        cause: error,
      })
    }
  }
  // Where that is damaged, too, both stay as they are.
  try {
    countRows(copy)
  } catch (cause) {
    throw new Error(`${file} is damaged, and ${copy} is no help. To begin anew, take both away.`, { cause })
  }
  const copiedAt = statSync(copy).mtime
  const damaged = file.replace(/\.db$/, `-damaged-${Date.now()}.db`)
  for (const end of ['', '-wal', '-journal'])
    if (existsSync(file + end)) renameSync(file + end, damaged + end)
  copyFileSync(copy, file)
  log(`${file} was damaged, and is now called ${damaged}`)
  log(`The server goes on as it was at ${copiedAt.toLocaleString()}`)
  return openFile(file)
}

function countRows(file: string): number {
  const { database, rows } = openFile(file)
  database.close()
  return rows.length
}

function openFile(file: string): { database: DatabaseSync; rows: Row[] } {
  // It may hold keys and passwords, which nobody reads but whoever runs the server.
  closeSync(openSync(file, 'a', 0o600))
  const database = new DatabaseSync(file, { timeout: FREE_WITHIN_MS })
  try {
    // People copy the file while the server runs, so all that is saved has to be in it, and nothing that was deleted.
    database.exec(`
      PRAGMA locking_mode = EXCLUSIVE;
      PRAGMA journal_mode = TRUNCATE;
      PRAGMA secure_delete = ON;
      BEGIN EXCLUSIVE;
      CREATE TABLE IF NOT EXISTS rows (number INTEGER PRIMARY KEY, part TEXT, text TEXT);
      COMMIT;
    `)
    // Where free pages are damaged, everything can be read, and nothing written.
    const { quick_check: found } = database.prepare('PRAGMA quick_check(1)').get()!
    if (found !== 'ok' || database.prepare('SELECT 1 FROM rows WHERE NOT json_valid(text)').get())
      throw Object.assign(new Error('a page or a row is damaged'), { errcode: CORRUPT })
    const rows = database.prepare('SELECT number, part, text FROM rows ORDER BY number').all()
    return { database, rows: rows as Row[] }
  } catch (error) {
    database.close()
    throw error
  }
}

const isDamaged = (error: unknown) => [CORRUPT, NO_DATABASE].includes(codeOf(error) ?? 0)
const codeOf = (error: unknown) => (error as { errcode?: number }).errcode
