import { openPromise } from 'yauzl'
import type { ArchiveEntry } from './archive-entry.ts'

const FILE_TYPE = 0o170_000
const LINK = 0o120_000

/** What a zip archive says of a file's length is checked while it is read. */
export async function* zipEntries(path: string): AsyncGenerator<ArchiveEntry> {
  const zip = await openPromise(path, { lazyEntries: true })
  try {
    for await (const entry of zip.eachEntry()) {
      const isLink = ((entry.externalFileAttributes >>> 16) & FILE_TYPE) === LINK
      yield {
        path: entry.fileName,
        kind: isLink ? 'other' : entry.fileName.endsWith('/') ? 'folder' : 'file',
        isLocked: entry.isEncrypted(),
        bytes: entry.uncompressedSize,
        read: () => zip.openReadStreamPromise(entry),
      }
    }
  } finally {
    zip.close()
  }
}
