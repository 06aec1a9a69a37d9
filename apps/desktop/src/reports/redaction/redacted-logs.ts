import { copyFile, mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { connectPort } from '@brondal/threads/port.ts'
import { withThread } from '@brondal/threads/with-thread.ts'
import { isOwn, isStillThere } from '../../settings/temporary-files.ts'
import type { RedactionThread } from './redaction-thread.ts'

/** Names the process whose copies lie there, and since when. */
const COPIES = /^brondal-report-(\d+)\.(\d+)-/

export type RedactedLogs = {
  /** In the order of the logs. */
  paths: string[]
  remove(): Promise<void>
}

/**
 * Copies of logs that name nobody. Whoever asks for them removes them. A large log takes seconds, in which nobody else
 * is to wait.
 */
export function redactLogFiles(logPaths: string[], signal?: AbortSignal): Promise<RedactedLogs> {
  return inNewFolder(logPaths, (folder) =>
    withThread(
      new URL('redaction-thread.ts', import.meta.url),
      'redaction',
      (thread) => connectPort<RedactionThread>(thread).ask.redact(logPaths, folder),
      signal,
    ),
  )
}

/** Of logs that name nobody any more, for whoever may need them longer than these stay. */
export function copyRedactedLogs(paths: string[]): Promise<RedactedLogs> {
  return inNewFolder(paths, async (folder) => {
    for (const path of paths) await copyFile(path, join(folder, basename(path)))
  })
}

/** Removes the copies of a program that was killed. */
export async function removeLeftCopies(): Promise<void> {
  const left = (await readdir(tmpdir())).filter((name) => {
    const [, pid, madeAt] = COPIES.exec(name) ?? []
    return pid !== undefined && !isStillThere(Number(pid), Number(madeAt))
  })
  for (const folder of left.map((name) => join(tmpdir(), name)))
    if (await isOwn(folder)) await rm(folder, { recursive: true, force: true })
}

async function inNewFolder(
  logPaths: string[],
  fill: (folder: string) => Promise<void>,
): Promise<RedactedLogs> {
  if (logPaths.length === 0) return { paths: [], remove: async () => {} }
  const folder = await mkdtemp(join(tmpdir(), `brondal-report-${process.pid}.${Date.now()}-`))
  const remove = () => rm(folder, { recursive: true, force: true }).catch(() => {})
  try {
    await fill(folder)
    return { paths: logPaths.map((path) => join(folder, basename(path))), remove }
  } catch (error) {
    await remove()
    throw error
  }
}
