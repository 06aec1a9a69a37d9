import { readdir, rm, stat } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import type { Version } from '../application/version.ts'
import { isOwn } from '../settings/temporary-files.ts'
import { SCRIPTS_PREFIX } from './install/script-folder.ts'
import { EXTRACT_PREFIX, readPackageVersion } from './package.ts'

/** A setup program may still run from its folder long after the client has ended. */
const STALE_AFTER_MS = 24 * 60 * 60_000

/** Removes what updates of earlier runs have left behind. `own` are the files and folders of this run. */
export async function removeStaleUpdateFiles(
  archivesFolder: string,
  { current, own, temporary = tmpdir() }: { current: Version; own: ReadonlySet<string>; temporary?: string },
): Promise<void> {
  const [archives, folders] = await Promise.all([list(archivesFolder), list(temporary)])
  const stale = archives
    .filter((entry) => entry.isFile() && /\.tar$/i.test(entry.name))
    .map(({ name }) => join(archivesFolder, name))
  for (const entry of folders) {
    const folder = join(temporary, entry.name)
    const isOurs = [EXTRACT_PREFIX, SCRIPTS_PREFIX].some((prefix) => entry.name.startsWith(prefix))
    if (!entry.isDirectory() || !isOurs) continue
    if ((await isOwn(folder)) && (await isStale(folder, current))) stale.push(folder)
  }
  for (const path of stale.filter((path) => !own.has(path))) {
    try {
      await rm(path, { recursive: true, force: true })
      console.info(`[updater] removed what an old update has left: ${path}`)
    } catch (error) {
      console.warn(`[updater] could not remove ${path}: ${errorMessage(error)}`)
    }
  }
}

const list = (folder: string) => readdir(folder, { withFileTypes: true }).catch(() => [])

async function isStale(folder: string, current: Version): Promise<boolean> {
  const version = await readPackageVersion(folder)
  if (version && !current.isDevelopmentVersion() && current.newerThan(version)) return true
  const touched = await stat(folder).then(
    ({ mtimeMs, ctimeMs, birthtimeMs }) => Math.max(mtimeMs, ctimeMs, birthtimeMs),
    () => Date.now(),
  )
  return Date.now() - touched > STALE_AFTER_MS
}
