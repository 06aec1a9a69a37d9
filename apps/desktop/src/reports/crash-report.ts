import { stat } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import type { ReportSubmitResult } from '@brondal/shared/reports/records.ts'
import { bugReportUrl } from './form-addresses.ts'
import { redactLogFiles } from './redaction/redacted-logs.ts'
import { findRecentLogs, LOGS_PER_REPORT } from './session-logs.ts'
import type { Fields } from './web-form/multipart.ts'
import { submitReport } from './web-form/submit.ts'

export { bugReportUrl }

type CrashReport = {
  email: string
  note: string
  /** What people have read of. */
  files: CrashReportFiles
  clientVersion: string
  osPlatform: string
}

export type Sending = {
  /** Hears how much has gone, from 0 to 1. */
  progress(share: number): void
  /** The window has closed, and nobody waits any more. */
  signal: AbortSignal
}

export type CrashReportFiles = {
  /** Names nobody any more. Without it, or when it is too large, the logs go alone. */
  dumpPath?: string
  /** That of the crash, then the newest. They lie in the `logs` folder beside that of the dump. */
  logPaths: string[]
}

const MAX_DMP_BYTES = 50 * 1024 * 1024

/** Called by the process that has the crash window. */
export async function sendCrashReport(
  report: CrashReport,
  { progress, signal }: Sending,
): Promise<ReportSubmitResult> {
  const [email, note] = [report.email.trim(), report.note.trim()]
  if (!email.includes('@')) return { ok: false, error: 'email_required' }
  const { dumpPath, logPaths } = report.files
  if (!dumpPath && logPaths.length === 0) return { ok: false, error: 'no_files' }
  const logs = await redactLogFiles(logPaths, signal)
  try {
    const files = [...(dumpPath ? [dumpPath] : []), ...logs.paths]
    const fields = describeCrash({ ...report, email, note }, dumpPath, files)
    return await submitReport({ fields, files, address: bugReportUrl(), progress, signal })
  } finally {
    await logs.remove()
  }
}

/** What a report of this crash would hold, at this moment. */
export async function resolveUploadFiles(dumpPath: string | undefined): Promise<CrashReportFiles> {
  if (!dumpPath) return { logPaths: [] }
  const { size = 0 } = (await stat(dumpPath).catch(() => undefined)) ?? {}
  return {
    dumpPath: size > 0 && size <= MAX_DMP_BYTES ? dumpPath : undefined,
    logPaths: await findLogsOfCrash(dumpPath),
  }
}

/** What has crashed soon after its start has written little, but its log tells most. Both are called by its process. */
async function findLogsOfCrash(dumpPath: string): Promise<string[]> {
  const logs = await findRecentLogs(join(dirname(dumpPath), '../logs'), Infinity)
  const [pid = '?'] = /-\d+(?=\.\w+$)/.exec(dumpPath) ?? []
  const own = logs.filter((path) => path.endsWith(`${pid}.log`))
  return [...new Set([...own, ...logs])].slice(0, LOGS_PER_REPORT)
}

function describeCrash(
  { email, note, osPlatform, clientVersion }: CrashReport,
  dumpPath: string | undefined,
  files: string[],
): Fields {
  const dump = dumpPath && basename(dumpPath)
  const problem = [
    'Brondal 2 client crash (auto-report from crash dialog).',
    `Client version: ${clientVersion}`,
    `Dump: ${dump ?? '(none)'}`,
  ]
  const more = [
    'Uploaded automatically by Brondal 2 crash dialog.',
    `Files: ${files.map((path) => basename(path)).join(', ')}`,
  ]
  return {
    guest_name: 'Brondal 2 User',
    guest_email: email,
    os_platform: osPlatform,
    server_version: 'n/a (client crash)',
    problem: [...problem, ...(note ? [`User note: ${note}`] : [])].join('\n'),
    steps_1: 'Used Brondal 2 normally.',
    steps_2: 'The client crashed and opened this crash dialog.',
    steps_3: 'Submitted dump + recent logs via the crash dialog upload.',
    expected_behavior: 'The client should keep running without crashing during normal use.',
    actual_behavior:
      'The client process crashed. A crash dump was written and is attached to this report together with the latest client log files.',
    happens_every_time: 'sometimes',
    error_message: dump ? `Crash dump: ${dump}` : '',
    logs_text: '',
    additional_info: [...more, ...(note ? [`Note: ${note}`] : [])].join('\n'),
  }
}
