import { join } from 'node:path'
import { openRecords } from '@brondal/serving/records/open-records.ts'
import type { Row } from '@brondal/serving/records/rows.ts'
import type { FileStore } from '../files/store.ts'
import { invokedBy, tell } from '../world/notify.ts'
import { isAdministrator } from '../world/people.ts'
import type { Client, World } from '../world/world.ts'
import { keptOf, NOTHING } from './kept-world.ts'
import { readOld } from './old-file.ts'
import { keepSaving } from './saving.ts'

const NOT_SAVED =
  'The server can save nothing at the moment. Perhaps its disk is full. What changes now may be lost.'

/** What a folder has kept of a world, and how to go on with that. No other server gets at it meanwhile. */
export async function openStorage(folder: string, log: (text: string) => void) {
  const logged = (text: string) => log(`[voice-server] ${text}`)
  const records = await openRecords(join(folder, 'server.db'), NOTHING, readOld, logged)
  return {
    kept: records.kept,
    /** Saves what changes in the world. Returns how to end that. */
    keep(world: World): () => Promise<void> {
      tellWhatDoesNotFit(world.files, join(folder, 'files'), logged)
      const look = () => ({ clearAway: world.files.takeLoose(), rows: records.changes(keptOf(world)) })
      const write = (rows: Row[]) => world.files.whenMarked().then(() => records.write(rows))
      let warned: Client[] = []
      return keepSaving(look, write, logged, (isAgain) => {
        const administrators = [...world.clients.values()].filter(({ person }) => isAdministrator(person))
        const unwarned = administrators.filter((client) => !isAgain || !warned.includes(client))
        tell(unwarned, 'notifyclientpoke', { msg: NOT_SAVED, ...invokedBy(null) })
        warned = administrators
      })
    },
    close: records.close,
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
