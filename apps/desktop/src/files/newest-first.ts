import { statSync, utimesSync } from 'node:fs'

/**
 * Files as they were written, the newest first. A time that is still to come is of a clock that was ahead: such a file
 * counts as written just now, or it would seem newer than all that follow.
 */
export function newestFirst(paths: readonly string[]): string[] {
  const now = Date.now()
  const files = paths
    .map((path) => ({ path, writtenAt: statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0 }))
    .sort((a, b) => b.writtenAt - a.writtenAt)
  const early = files.filter(({ writtenAt }) => writtenAt > now)
  for (const [place, { path }] of early.entries()) {
    const writtenAt = new Date(now - place)
    utimesSync(path, writtenAt, writtenAt)
  }
  return files.map(({ path }) => path)
}
