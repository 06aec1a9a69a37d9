import { opendir, stat, statfs } from 'node:fs/promises'
import { join } from 'node:path'
import { Failure } from '../../i18n/failure.ts'

const MEGABYTE = 1e6

/** The new client lies beside the old one for a moment. Whoever has no room for that hears of it before anything ends. */
export async function needRoomFor(source: string, folder: string): Promise<void> {
  const [needed, { bavail, bsize }] = await Promise.all([sizeOf(source), statfs(folder)])
  const missing = needed - bavail * bsize
  if (missing <= 0) return
  throw new Failure('updates.noRoom', { megabytes: Math.ceil(missing / MEGABYTE), path: folder })
}

async function sizeOf(folder: string): Promise<number> {
  let size = 0
  for await (const entry of await opendir(folder, { recursive: true })) {
    if (entry.isFile()) size += (await stat(join(entry.parentPath, entry.name))).size
  }
  return size
}
