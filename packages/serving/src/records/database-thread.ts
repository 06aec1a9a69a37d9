import { parentPort } from 'node:worker_threads'
import { outlastFaults } from '@brondal/threads/outlast-faults.ts'
import { connectPort } from '@brondal/threads/port.ts'
import { type Database, isTaken, openDatabase } from './database.ts'
import type { Row } from './rows.ts'

// The database, in a thread of its own: a slow disk holds up nobody there.

export type DatabaseThread = {
  open(file: string): Promise<Row[] | 'taken'>
  write(rows: Row[]): Promise<void>
  clean(): Promise<void>
  close(): Promise<void>
}
export type DatabaseThreadNews = { logged(text: string): void }

let database: Database | undefined

const { tell } = connectPort<DatabaseThreadNews>(parentPort!, {
  async open(file) {
    try {
      const { rows, ...opened } = openDatabase(file, tell.logged)
      database = opened
      return rows
    } catch (error) {
      if (isTaken(error)) return 'taken'
      throw error
    }
  },
  write: async (rows) => database!.write(rows),
  clean: async () => database!.clean(),
  close: async () => database?.close(),
} satisfies DatabaseThread)

outlastFaults((fault) => tell.logged(`fault in the thread of the database: ${fault}`))
