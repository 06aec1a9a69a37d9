import { mkdir, open, rename, stat } from 'node:fs/promises'
import { dirname, join } from 'node:path'

const UPDATE_APPLY_LOG_NAME = 'update-apply.log'
const LARGEST_LOG = 1024 * 1024
const TAIL = 64 * 1024
/** The script may still wait for a password. */
const INCOMPLETE_GRACE_MS = 10 * 60_000

/** How the last update went, as its script has logged it. */
export type UpdateApplyOutcome = {
  runId: string
  mode: string
  /** "incomplete" when the script was killed, or still runs. */
  status: 'incomplete' | 'ok' | 'failed'
  code?: number
  stage?: string
  /** People have been told. */
  acknowledged: boolean
}

export const updateApplyLogPath = (userDataDir: string) => join(userDataDir, 'logs', UPDATE_APPLY_LOG_NAME)

/** Answers the log of the next update. The script does without one if need be. */
export async function prepareUpdateApplyLog(userDataDir: string): Promise<string> {
  const path = updateApplyLogPath(userDataDir)
  try {
    await mkdir(dirname(path), { recursive: true })
    const size = await stat(path).then(
      ({ size }) => size,
      () => 0,
    )
    if (size > LARGEST_LOG) await rename(path, `${path}.1`)
  } catch (error) {
    console.warn(`[updater] could not prepare ${UPDATE_APPLY_LOG_NAME}:`, error)
  }
  return path
}

/** The last update, and whether people are to hear of it now. Null without any. */
export async function readLastUpdateApplyRun(
  path: string,
): Promise<(UpdateApplyOutcome & { report: boolean }) | null> {
  const tail = await readLogTail(path)
  const outcome = tail && parseLastUpdateApplyRun(tail.text)
  if (!outcome) return null
  // The clock may have been ahead then.
  const isOver = outcome.status === 'failed' || Math.abs(Date.now() - tail.changedAt) > INCOMPLETE_GRACE_MS
  return { ...outcome, report: !outcome.acknowledged && outcome.status !== 'ok' && isOver }
}

function parseLastUpdateApplyRun(text: string): UpdateApplyOutcome | null {
  const lines = text.split(/\r?\n/)
  const isStart = (line: string) => /=== update-apply start run=(\S+) mode=(\S+) ===/.exec(line)
  const start = lines.findLastIndex(isStart)
  if (start === -1) return null
  const [, runId = '', mode = ''] = isStart(lines[start]!)!
  const outcome: UpdateApplyOutcome = { runId, mode, status: 'incomplete', acknowledged: false }
  for (const line of lines.slice(start + 1)) {
    const [, said, run, rest = ''] = /(RESULT|CLIENT-ACK) run=(\S+)(.*)/.exec(line) ?? []
    if (run !== runId) continue
    if (said === 'CLIENT-ACK') outcome.acknowledged = true
    const [, status, code, stage] =
      /^ status=(ok|failed)\b(?: code=(-?\d+))?(?: stage=(\S+))?/.exec(rest) ?? []
    if (status) outcome.status = status as 'ok' | 'failed'
    if (code) outcome.code = Number(code)
    if (stage) outcome.stage = stage
  }
  return outcome
}

export const formatUpdateApplyAck = (runId: string, now = new Date()): string =>
  `[${now.toISOString()}] CLIENT-ACK run=${runId}\n`

async function readLogTail(path: string): Promise<{ text: string; changedAt: number } | null> {
  const file = await open(path).catch(() => null)
  if (!file) return null
  try {
    const { size, mtimeMs: changedAt } = await file.stat()
    const length = Math.min(size, TAIL)
    const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, size - length)
    return { text: buffer.toString('utf8', 0, bytesRead), changedAt }
  } finally {
    await file.close()
  }
}
