import { randomUUID } from 'node:crypto'
import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { formatBytes } from '@brondal/shared/pack-catalog/format-bytes.ts'
import { unreachable } from '../community/ask.ts'
import { Failure } from '../i18n/failure.ts'
import { reasonOf } from '../i18n/system-failure.ts'
import { fetchPrivately } from './fetch.ts'

type DownloadOptions = {
  /** The file gets a name of its own there. Whoever asked for it deletes it. */
  folder: string
  /** 200 MB, unless said otherwise. */
  mostBytes?: number
  signal?: AbortSignal
  /** From 0 to 1, ten times a second at most, and 1 at the end. Stays at 0 while nobody knows how long the file is. */
  progress?(fraction: number): void
}

/** A slow line may take its time, but something has to come. */
const LONGEST_SILENCE_MS = 60_000
const PROGRESS_EVERY_MS = 100

/** The path of the complete file. What broke off leaves nothing behind. */
export async function downloadFile(url: string, options: DownloadOptions): Promise<string> {
  const { folder, mostBytes = 200 * 1024 ** 2, signal, progress = () => {} } = options
  const path = join(folder, `brd2-download-${randomUUID()}.zip`)
  const silence = startSilence()
  const ends = signal ? AbortSignal.any([signal, silence.signal]) : silence.signal
  try {
    const response = await fetchPrivately(url, ends)
    if (!response.ok || !response.body) throw new Failure('download.failed', { status: response.status })
    await writeFile(path, received(response), { flag: 'wx', signal: ends })
    progress(1)
    return path
  } catch (error) {
    await rm(path, { force: true })
    ends.throwIfAborted()
    throw inWords(error, url)
  } finally {
    silence.end()
  }

  async function* received({ headers, body }: Response) {
    const total = Number(headers.get('content-length')) || 0
    if (total > mostBytes) throw new Failure('download.tooLarge', { size: formatBytes(mostBytes) })
    let bytes = 0
    let toldAt = 0
    for await (const piece of body!) {
      silence.broken()
      bytes += piece.length
      if (bytes > mostBytes) throw new Failure('download.tooLarge', { size: formatBytes(mostBytes) })
      yield piece
      if (performance.now() - toldAt < PROGRESS_EVERY_MS) continue
      toldAt = performance.now()
      progress(total > 0 ? Math.min(1, bytes / total) : 0)
    }
  }
}

/** Gives up when nothing has come for long. */
export function startSilence() {
  const control = new AbortController()
  const timer = setTimeout(() => control.abort(new Failure('download.tooSlow')), LONGEST_SILENCE_MS)
  return { signal: control.signal, broken: () => timer.refresh(), end: () => clearTimeout(timer) }
}

function inWords(error: unknown, url: string): unknown {
  if (error instanceof Failure) return error
  const isOfDisk = (error as NodeJS.ErrnoException).syscall !== undefined
  return isOfDisk
    ? new Failure('download.notSaved', { reason: reasonOf(error) }, { cause: error })
    : unreachable(URL.parse(url)?.host ?? url, error)
}
