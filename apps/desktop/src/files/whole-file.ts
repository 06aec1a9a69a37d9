import { randomUUID } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { rename, rm } from 'node:fs/promises'
import type { Writable } from 'node:stream'

/** Where a file grows until it is complete. */
export const unfinishedPath = (path: string) => `${path}.${randomUUID().slice(0, 8)}.part`

/** Puts a file under its final name only when it is complete. What broke off leaves nothing behind. */
export async function saveWholeFile(
  path: string,
  fill: (target: Writable) => Promise<void>,
  unfinished = unfinishedPath(path),
): Promise<void> {
  const target = createWriteStream(unfinished, { flags: 'wx' })
  const closed = new Promise<void>((resolve) => target.once('close', resolve))
  // Whoever fills it tells what went wrong.
  target.on('error', () => {})
  try {
    await fill(target)
    await rename(unfinished, path)
  } catch (error) {
    target.destroy()
    await closed
    await rm(unfinished, { force: true })
    throw error
  }
}
