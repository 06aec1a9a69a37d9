import { connectPort } from '@brondal/threads/port.ts'
import { withThread } from '@brondal/threads/with-thread.ts'
import { Failure } from '../i18n/failure.ts'
import { reasonOf } from '../i18n/system-failure.ts'
import { fillFolder } from './folders.ts'
import type { UnpackThread } from './unpack-thread.ts'

/**
 * Unpacks a zip or tar archive, packed or not, whatever its name, into a new or empty folder. Leaves out links. Refuses
 * web pages, archives with a password, what would lie outside the folder, and more than 1 GB. What broke off leaves no
 * folder behind.
 */
export async function unpackArchive(
  path: string,
  folder: string,
  { signal }: { signal?: AbortSignal } = {},
): Promise<void> {
  await fillFolder(folder, async () => {
    // All that is read and written here has to be cleared away again, and nobody else is to wait for that.
    const refusal = await withThread(
      new URL('unpack-thread.ts', import.meta.url),
      'unpack',
      (thread) => connectPort<UnpackThread>(thread).ask.unpack(path, folder),
      signal,
    )
    if (refusal) throw new Failure(refusal.key, refusal.code ? { reason: reasonOf(refusal) } : refusal.params)
  })
}
