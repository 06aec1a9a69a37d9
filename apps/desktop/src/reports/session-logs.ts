import { readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'

export const LOGS_PER_REPORT = 2
/** A smaller log has little beyond its first lines, such as that of a start which only shows a crash. */
const MIN_SESSION_LOG_BYTES = 2048

/** The newest logs of the program, those first that tell of a whole session. */
export async function findRecentLogs(logsDir: string, limit = LOGS_PER_REPORT): Promise<string[]> {
  const names = await readdir(logsDir).catch(() => [])
  const logs = names
    .filter((name) => name.startsWith('client-') && name.endsWith('.log'))
    .map(async (name) => {
      const path = join(logsDir, name)
      const { size = 0, mtimeMs = 0 } = (await stat(path).catch(() => undefined)) ?? {}
      return { name, path, size, mtimeMs, isSession: size >= MIN_SESSION_LOG_BYTES }
    })
  return (await Promise.all(logs))
    .filter(({ size }) => size > 0)
    .sort(
      (a, b) =>
        Number(b.isSession) - Number(a.isSession) || b.mtimeMs - a.mtimeMs || (a.name < b.name ? 1 : -1),
    )
    .slice(0, limit)
    .map(({ path }) => path)
}
