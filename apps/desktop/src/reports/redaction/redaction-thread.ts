import { readFile, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { parentPort } from 'node:worker_threads'
import { connectPort } from '@brondal/threads/port.ts'
import { redactLogs } from './log-redaction.ts'
import { keepLogTail } from './log-tail.ts'
import { ownFolders } from './paths.ts'

export type RedactionThread = {
  /** Writes what may leave the computer into the folder, under the names of the logs. */
  redact(logPaths: string[], folder: string): Promise<void>
}

connectPort(parentPort!, {
  async redact(logPaths, folder) {
    const logs = await Promise.all(logPaths.map((path) => readFile(path, 'utf8')))
    const redacted = redactLogs(logs, ownFolders(logPaths[0]!)).map(keepLogTail)
    for (const [index, path] of logPaths.entries())
      await writeFile(join(folder, basename(path)), redacted[index]!, { mode: 0o600 })
  },
} satisfies RedactionThread)
