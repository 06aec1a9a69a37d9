import { createWriteStream } from 'node:fs'
import { mkdir, open } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { parentPort } from 'node:worker_threads'
import type { TextKey, TextParams } from '@brondal/shared/i18n/translator.ts'
import { formatBytes } from '@brondal/shared/pack-catalog/format-bytes.ts'
import { connectPort } from '@brondal/threads/port.ts'
import type { ArchiveEntry } from './archive-entry.ts'
import { tarEntries } from './tar-entries.ts'
import { zipEntries } from './zip-entries.ts'

export type UnpackThread = {
  /** Answers why not, for people to read. The words for what the disk refuses are not known here: its `code` is. */
  unpack(
    path: string,
    folder: string,
  ): Promise<{ key: TextKey; params?: TextParams; code?: string } | undefined>
}

const MOST_BYTES = 1024 ** 3
const MOST_FILES = 20_000

connectPort(parentPort!, {
  async unpack(path, folder) {
    try {
      const start = await readStart(path)
      if (isPage(start)) return { key: 'archive.isPage' }
      const isZip = start.toString('latin1', 0, 2) === 'PK'
      return await unpack(isZip ? zipEntries(path) : tarEntries(path), folder)
    } catch (error) {
      const { syscall, code } = error as NodeJS.ErrnoException
      return syscall === undefined ? { key: 'archive.unreadable' } : { key: 'archive.notUnpacked', code }
    }
  },
} satisfies UnpackThread)

async function unpack(
  entries: AsyncIterable<ArchiveEntry>,
  folder: string,
): ReturnType<UnpackThread['unpack']> {
  let files = 0
  let bytes = 0
  for await (const entry of entries) {
    files += 1
    bytes += entry.bytes
    if (entry.isLocked) return { key: 'archive.hasPassword' }
    if (files > MOST_FILES) return { key: 'archive.tooManyFiles', params: { count: MOST_FILES } }
    if (bytes > MOST_BYTES) return { key: 'archive.tooLarge', params: { size: formatBytes(MOST_BYTES) } }
    if (entry.kind === 'other') continue
    const place = join(folder, ...stepsOf(entry.path))
    await mkdir(entry.kind === 'folder' ? place : dirname(place), { recursive: true })
    // It hears at once of what is damaged, and not only when the file is open.
    if (entry.kind === 'file') await pipeline(await entry.read(), createWriteStream(place))
  }
}

/** The way from the archive's top, which never leads out of it. */
function stepsOf(path: string): string[] {
  const steps = path.split(/[\\/]/).filter((step) => step && step !== '.')
  // A colon leads to another drive on Windows, or into a hidden part of a file.
  const leadsOut = steps.some((step) => step === '..' || (process.platform === 'win32' && step.includes(':')))
  if (leadsOut) throw new Error(`This would lie outside the folder: ${path}`)
  return steps
}

const isPage = (start: Buffer) => /^(?:<|\s*<(?:!doctype|html|\?xml))/i.test(start.toString())

async function readStart(path: string): Promise<Buffer> {
  const file = await open(path)
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(64), 0, 64, 0)
    return buffer.subarray(0, bytesRead)
  } finally {
    await file.close()
  }
}
