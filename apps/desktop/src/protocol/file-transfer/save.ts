import { randomUUID } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { rename, rm } from 'node:fs/promises'
import type { Writable } from 'node:stream'

/** Puts a download under its final name only when it is complete. What broke off leaves nothing behind. */
export async function saveDownload(
  path: string,
  download: (target: Writable) => Promise<void>,
): Promise<void> {
  const unfinished = `${path}.${randomUUID().slice(0, 8)}.part`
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
