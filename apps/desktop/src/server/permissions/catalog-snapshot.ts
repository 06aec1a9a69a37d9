import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { type PermissionCatalog, PermissionCatalogSchema } from '@brondal/shared/permissions/records.ts'
import { app } from '@brondal/shell/app.ts'
import { z } from 'zod'

const CATALOG_SNAPSHOT_VERSION = 1

export const catalogSnapshotPath = () => join(app.getPath('userData'), 'permission-catalog.json')

/** Each server numbers its permissions in its own way: the file is about the one that it names. */
const Snapshot = z.object({
  version: z.literal(CATALOG_SNAPSHOT_VERSION),
  server: z.string().min(1),
  catalog: PermissionCatalogSchema,
})

export async function loadCatalogSnapshot(
  path: string,
  server: string,
): Promise<PermissionCatalog | undefined> {
  try {
    const snapshot = Snapshot.parse(JSON.parse(await readFile(path, 'utf8')))
    return snapshot.server === server ? snapshot.catalog : undefined
  } catch {
    return undefined
  }
}

/** A write that is cut off leaves no JSON. Nothing is lost: the next catalog takes its place. */
export async function saveCatalogSnapshot(
  path: string,
  server: string,
  catalog: PermissionCatalog,
): Promise<void> {
  if (catalog.permissions.length === 0) return
  const snapshot = { version: CATALOG_SNAPSHOT_VERSION, server, catalog }
  await writeFile(path, JSON.stringify(snapshot)).catch(() => {})
}
