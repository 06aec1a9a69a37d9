import { lstat, readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'

/** No write takes this long. A process that still has such a file's number has only inherited it. */
const LONGEST_WRITE_MS = 60_000

/** Where new content grows until it is whole and takes the place of the old one. */
export const temporaryPathFor = (path: string) => `${path}.${process.pid}.${Date.now()}.tmp`

/** Removes what writes have left that were cut off with their process: private keys may stand in it. */
export async function removeCutOffWrites(folder: string): Promise<void> {
  const cutOff = (await readdir(folder)).filter((name) => {
    const [, pid, startedAt] = /\.(\d+)\.(\d+)\.tmp$/.exec(name) ?? []
    return pid !== undefined && !isStillWriting(Number(pid), Number(startedAt))
  })
  await Promise.all(cutOff.map((name) => rm(join(folder, name), { force: true })))
}

/**
 * Other users of this computer can put something under any name into the folder of all temporary files: a pipe that
 * never ends, or links that lead whoever clears up to files of ours.
 */
export const isOwn = (path: string): Promise<boolean> =>
  lstat(path).then(
    ({ uid }) => uid === (process.getuid?.() ?? 0),
    () => false,
  )

function isStillWriting(pid: number, startedAt: number): boolean {
  const isLate = pid !== process.pid && Date.now() - startedAt >= LONGEST_WRITE_MS
  return !isLate && isStillThere(pid, startedAt)
}

/** Whether the process that had this number at that time still runs. */
export function isStillThere(pid: number, at: number): boolean {
  // An earlier run may have had our number, and in a container it always has.
  return pid === process.pid ? at >= performance.timeOrigin : isRunning(pid)
}

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0)
  } catch (error) {
    // It runs, but belongs to somebody else.
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}
