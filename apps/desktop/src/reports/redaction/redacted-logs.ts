import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { connectPort } from '@brondal/threads/port.ts'
import { startThread } from '@brondal/threads/start-thread.ts'
import type { RedactionThread } from './redaction-thread.ts'

export type RedactedLogs = {
  /** In the order of the logs. */
  paths: string[]
  remove(): Promise<void>
}

/**
 * Copies of logs that name nobody. Whoever asks for them removes them. A large log takes seconds, in which nobody else
 * is to wait.
 */
export async function redactLogFiles(logPaths: string[], signal?: AbortSignal): Promise<RedactedLogs> {
  if (logPaths.length === 0) return { paths: [], remove: async () => {} }
  signal?.throwIfAborted()
  const folder = await mkdtemp(join(tmpdir(), 'brondal-report-'))
  const remove = () => rm(folder, { recursive: true, force: true }).catch(() => {})
  const { worker, end } = startThread(new URL('redaction-thread.ts', import.meta.url), 'redaction')
  signal?.addEventListener('abort', end)
  try {
    await connectPort<RedactionThread>(worker).ask.redact(logPaths, folder)
    return { paths: logPaths.map((path) => join(folder, basename(path))), remove }
  } catch (error) {
    await remove()
    signal?.throwIfAborted()
    throw error
  } finally {
    signal?.removeEventListener('abort', end)
    end()
  }
}
