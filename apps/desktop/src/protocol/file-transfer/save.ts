import { randomUUID } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { rename, rm } from 'node:fs/promises'
import { PassThrough, type Writable } from 'node:stream'
import { buffer } from 'node:stream/consumers'

/** Where a download grows until it is complete. */
export const unfinishedPath = (path: string) => `${path}.${randomUUID().slice(0, 8)}.part`

/** Puts a download under its final name only when it is complete. What broke off leaves nothing behind. */
export async function saveDownload(
  path: string,
  download: (target: Writable) => Promise<void>,
  unfinished = unfinishedPath(path),
): Promise<void> {
  const target = createWriteStream(unfinished, { flags: 'wx' })
  const closed = new Promise<void>((resolve) => target.once('close', resolve))
  // The download tells what went wrong with its target.
  target.on('error', () => {})
  try {
    await download(target)
    await rename(unfinished, path)
  } catch (error) {
    target.destroy()
    await closed
    await rm(unfinished, { force: true })
    throw error
  }
}

/** Takes a small download into memory. */
export async function readDownload(download: (target: Writable) => Promise<void>): Promise<Buffer> {
  const target = new PassThrough()
  const [data] = await Promise.all([buffer(target), download(target)])
  return data
}
