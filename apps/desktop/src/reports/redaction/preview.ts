import { randomUUID } from 'node:crypto'
import { open } from 'node:fs/promises'
import { basename } from 'node:path'
import type { LogPiece, ProblemReportLogPreview } from '@brondal/shared/reports/records.ts'
import { keptForApplication } from '../../application/kept.ts'
import type { RedactedLogs } from './redacted-logs.ts'

/** As much as a page shows without a pause. */
const PIECE_BYTES = 128 * 1024

/** The logs that people have looked at last. They stay until they are looked at anew, or the program ends. */
export const logPreviewOf = keptForApplication((application) => {
  let shown: { id: string; logs: RedactedLogs } | undefined
  application.atEnd(async () => shown?.logs.remove())

  /** What was shown under this id, for as long as nothing else is. */
  function find(id: string | undefined): string[] | undefined {
    return shown?.id === id ? shown?.logs.paths : undefined
  }

  return {
    find,
    async show(logs: RedactedLogs): Promise<ProblemReportLogPreview> {
      const last = shown
      const id = randomUUID()
      shown = { id, logs }
      await last?.logs.remove()
      const files = logs.paths.map(async (path) => ({ name: basename(path), ...(await readPiece(path)) }))
      return { id, files: await Promise.all(files) }
    },
    async earlier(id: string, name: string, end: number): Promise<LogPiece> {
      const path = find(id)?.find((path) => basename(path) === name)
      if (!path) throw new Error('This preview has been replaced.')
      return readPiece(path, end)
    },
  }
})

/** The last whole lines before `end`. A line that is longer than a piece comes in parts. */
async function readPiece(path: string, end?: number): Promise<LogPiece> {
  const file = await open(path)
  try {
    const last = Math.min(end ?? Infinity, (await file.stat()).size)
    const first = Math.max(0, last - PIECE_BYTES)
    const { buffer } = await file.read(Buffer.alloc(last - first), 0, last - first, first)
    const cut = first === 0 ? 0 : buffer.subarray(0, -1).indexOf('\n') + 1
    return { start: first + cut, content: buffer.toString('utf8', cut) }
  } finally {
    await file.close()
  }
}
