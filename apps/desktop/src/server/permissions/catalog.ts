/*
 * Fetches the permission catalog once for each connection and bridges a slow or refusing server
 * with the snapshot file. `getCatalog` starts or joins the fetch, waits briefly, and then takes
 * the best that is there. State is kept for each connection, so a later call finds the finished
 * catalog.
 */
import { groupPermissions } from '@brondal/shared/permissions/headings.ts'
import type { PermissionCatalog } from '@brondal/shared/permissions/records.ts'
import { serverKeyOf } from '../../session/joining/address.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'
import { waitAtMost } from '../../session/time-limit.ts'
import { loadCatalogSnapshot, saveCatalogSnapshot } from './catalog-snapshot.ts'

const PATIENCE_MS = 300

type Kept = { fetching?: Promise<PermissionCatalog>; fetched?: PermissionCatalog; isSaved?: boolean }
const catalogOf = keptForConnection((): Kept => ({}))

/** All permissions of the server under their headings. Where it is slow, or refuses, those of the last time do. */
export async function getCatalog(session: Session, snapshotPath: string): Promise<PermissionCatalog> {
  const kept = catalogOf(session)
  const server = serverKeyOf(session)
  const fetching = fetchCatalogFromServer(session)
  const saving = fetching.then((catalog) => {
    // Several callers may hang on the same fetch. The flag is set before the writing starts, so
    // the file is written once.
    if (kept.isSaved) return
    kept.isSaved = true
    return saveCatalogSnapshot(snapshotPath, server, catalog)
  })
  // The wait covers fetching and writing. Errors are dropped here because `fetching` still carries
  // them for the last line.
  await waitAtMost(
    PATIENCE_MS,
    saving.catch(() => {}),
  )
  // The fresh catalog goes first, then the snapshot. With neither, the caller waits for the server
  // or gets its error.
  return kept.fetched ?? (await loadCatalogSnapshot(snapshotPath, server)) ?? fetching
}

/** Once for each connection. */
export function fetchCatalogFromServer(session: Session): Promise<PermissionCatalog> {
  const kept = catalogOf(session)
  kept.fetching ??= askForCatalog(session).then(
    (catalog) => {
      kept.fetched = catalog
      return catalog
    },
    (error) => {
      // The next one who wants it asks again.
      kept.fetching = undefined
      throw error
    },
  )
  return kept.fetching
}

async function askForCatalog({ service }: Session): Promise<PermissionCatalog> {
  const options = { notifications: ['notifypermissionlist'], timeoutMs: 15_000 }
  return groupPermissions(await service.execCommandCollectingNotifies('permissionlist', {}, options))
}
