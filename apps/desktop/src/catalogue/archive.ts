import { connectPort } from '@brondal/threads/port.ts'
import { startThread } from '@brondal/threads/start-thread.ts'
import { Failure } from '../i18n/failure.ts'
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
    signal?.throwIfAborted()
    // All that is read and written here has to be cleared away again, and nobody else is to wait for that.
    const { worker, end } = startThread(new URL('unpack-thread.ts', import.meta.url), 'unpack')
    signal?.addEventListener('abort', end)
    try {
      const refusal = await connectPort<UnpackThread>(worker).ask.unpack(path, folder)
      if (refusal) throw new Failure(refusal.key, refusal.params)
    } catch (error) {
      signal?.throwIfAborted()
      throw error
    } finally {
      signal?.removeEventListener('abort', end)
      end()
    }
  })
}
