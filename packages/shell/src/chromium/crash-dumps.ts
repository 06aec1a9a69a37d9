import { mkdirSync, readdirSync, rmSync, statSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'

const WRITTEN_WITHIN_MS = 500
const LOOKED_FOR_EVERY_MS = 25
/** Chromium may have written it a moment before we hear of the crash. */
const BELONGS_WITHIN_MS = 5000

const folderOf = (profile: string) => path.join(profile, 'Crash Reports')

/**
 * Goes into the environment of a Chromium that is about to start: else its dumps lie among those of people's own browser.
 * Nobody wants what its last run has left there, such as those of processes that it has replaced by itself.
 */
export function dumpLocation(profile: string): { BREAKPAD_DUMP_LOCATION: string } {
  const folder = folderOf(profile)
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  for (const file of finishedIn(profile)) rmSync(file, { force: true })
  return { BREAKPAD_DUMP_LOCATION: folder }
}

/** The dump of what has just crashed. Without one, it was no crash: somebody or something has ended that process. */
export async function findDump(profile: string): Promise<string | undefined> {
  const crashedAt = Date.now()
  const deadline = performance.now() + WRITTEN_WITHIN_MS
  while (performance.now() < deadline) {
    const [newest] = dumpsIn(profile)
      .filter(({ writtenAt }) => writtenAt > crashedAt - BELONGS_WITHIN_MS)
      .sort((a, b) => b.writtenAt - a.writtenAt)
    if (newest) return newest.file
    await delay(LOOKED_FOR_EVERY_MS)
  }
  return undefined
}

function dumpsIn(profile: string): { file: string; writtenAt: number }[] {
  return finishedIn(profile)
    .filter((file) => file.endsWith('.dmp'))
    .map((file) => ({ file, writtenAt: statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0 }))
}

/** With what Chromium notes beside them. */
function finishedIn(profile: string): string[] {
  const folder = path.join(folderOf(profile), process.platform === 'win32' ? 'reports' : 'pending')
  try {
    return readdirSync(folder).map((name) => path.join(folder, name))
  } catch {
    // Chromium makes it when it needs it.
    return []
  }
}
