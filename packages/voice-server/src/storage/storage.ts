import { join } from 'node:path'
import { connectPort } from '@brondal/threads/port.ts'
import { startThread } from '@brondal/threads/start-thread.ts'
import type { FileStore } from '../files/store.ts'
import { invokedBy, tell } from '../world/notify.ts'
import { isAdministrator } from '../world/people.ts'
import type { Client, World } from '../world/world.ts'
import type { DatabaseThread, DatabaseThreadNews } from './database-thread.ts'
import { type Kept, keptOf, NOTHING } from './kept-world.ts'
import { readOldFile } from './old-file.ts'
import { createRows, type Row } from './rows.ts'
import { keepSaving } from './saving.ts'

const NOT_SAVED =
  'The server can save nothing at the moment. Perhaps its disk is full. What changes now may be lost.'

/** What a folder has kept of a world, and how to go on with that. No other server gets at it meanwhile. */
export async function openStorage(folder: string, log: (text: string) => void) {
  const logged = (text: string) => log(`[voice-server] ${text}`)
  const { worker, end } = startThread(new URL('database-thread.ts', import.meta.url), 'database')
  const hasEnded = new Promise((resolve) => worker.once('exit', resolve))
  worker.on('error', (error) => logged(`the thread of the database has failed: ${error.stack}`))
  const database = connectPort<DatabaseThread>(worker, { logged } satisfies DatabaseThreadNews).ask

  async function close(): Promise<void> {
    await database.close().catch((error) => logged(`the database has not closed in order: ${error}`))
    end()
    await hasEnded
  }

  try {
    const saved = await database.open(folder)
    if (saved === 'taken') {
      throw Object.assign(new Error(`Another server has the folder ${folder}.`), { code: 'EBUSY' })
    }
    const { kept, changes } = createRows(saved, NOTHING)
    const old = saved.length === 0 ? await readOldFile(folder) : undefined
    if (old) logged(`server.db takes over from server.json, which stays as it is, in ${folder}`)
    return {
      kept: saved.length > 0 ? (kept as Kept) : old,
      /** Saves what changes in the world. Returns how to end that. */
      keep(world: World): () => Promise<void> {
        tellWhatDoesNotFit(world.files, join(folder, 'files'), logged)
        const look = () => ({ clearAway: world.files.takeLoose(), rows: changes(keptOf(world)) })
        const write = (rows: Row[]) => world.files.whenMarked().then(() => database.write(rows))
        let warned: Client[] = []
        return keepSaving(look, write, logged, (isAgain) => {
          const administrators = [...world.clients.values()].filter(({ person }) => isAdministrator(person))
          const unwarned = administrators.filter((client) => !isAgain || !warned.includes(client))
          tell(unwarned, 'notifyclientpoke', { msg: NOT_SAVED, ...invokedBy(null) })
          warned = administrators
        })
      },
      close,
    }
  } catch (error) {
    await close()
    throw error
  }
}

/** Without its disk, or with an older database, a server must not look as if all were well. */
function tellWhatDoesNotFit(
  { missing, unnamed }: FileStore,
  folder: string,
  logged: (text: string) => void,
): void {
  if (missing > 0) {
    logged(`uploads missing in ${folder}: ${missing}. They stay in the lists, for when the folder is back.`)
  }
  if (unnamed > 0) {
    logged(`uploads in ${folder} that are in no list: ${unnamed}. They stay: server.db may be an old one.`)
  }
}
