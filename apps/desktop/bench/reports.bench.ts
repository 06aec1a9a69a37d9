import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { fileURLToPath } from 'node:url'
import { uploadProblemReport } from '../src/reports/problem-report.ts'
import { redactLogFiles } from '../src/reports/redaction/redacted-logs.ts'
import { findRecentLogs } from '../src/reports/session-logs.ts'

const LOG_BYTES = 10 * 1024 * 1024
const RECORD = `[2031-05-04 20:15:16.123] [INFO] [verbindung 7] voice.example:9987: connected
[2031-05-04 20:15:17.123] [INFO] [voice-stats] 10s underruns=0 recovered=0 lost=0 ping=21ms rx=5kbps tx=3kbps
[2031-05-04 20:15:18.123] [WARN] [requests] connection.joinChannel: channels.passwordWrong (id: 781)
`

/** Somebody reports a problem with two long logs, and talks on. */
export default async function measure() {
  const folder = await mkdtemp(join(tmpdir(), 'reports-bench-'))
  const logs = join(folder, 'logs')
  await mkdir(logs)
  for (const name of ['client-1.log', 'client-2.log'])
    await writeFile(join(logs, name), RECORD.repeat(LOG_BYTES / RECORD.length))
  const server = await startCommunityProcess(join(folder, 'community'))
  process.env.BRONDAL_COMMUNITY_URL = server.url

  const delays = monitorEventLoopDelay({ resolution: 1 })
  const times: { ms: number; longestMs: number }[] = []
  const timed = async <Result>(work: () => Promise<Result>): Promise<Result> => {
    delays.reset()
    delays.enable()
    const begin = performance.now()
    const result = await work()
    times.push({ ms: performance.now() - begin, longestMs: delays.max / 1e6 })
    delays.disable()
    return result
  }
  try {
    const redacted = await timed(async () => redactLogFiles(await findRecentLogs(logs)))
    const report = { description: 'x', email: 'ada@voice.example', attachLogs: true, clientVersion: '2' }
    const sent = await timed(() => uploadProblemReport({ ...report, redactLogs: async () => redacted }))
    if (!sent.ok) throw new Error(`It was not sent: ${sent.error} ${sent.message}`)
  } finally {
    server.close()
    await rm(folder, { recursive: true })
  }
  const [redaction, sending] = times as [(typeof times)[0], (typeof times)[0]]
  return [
    { name: 'redact 20 MB of logs', value: redaction.ms, unit: 'ms' },
    { name: 'meanwhile the main loop waits', value: redaction.longestMs, unit: 'ms', aim: 'under 20' },
    { name: 'send them', value: sending.ms, unit: 'ms' },
    { name: 'meanwhile the main loop waits', value: sending.longestMs, unit: 'ms', aim: 'under 20' },
  ]
}

async function startCommunityProcess(folder: string) {
  const main = fileURLToPath(import.meta.resolve('@brondal/community-server/main.ts'))
  const server = spawn(process.execPath, [main, '--port', '0', '--folder', folder], {
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  const [greeting] = await once(server.stdout, 'data')
  const [url] = /http:\S+\d/.exec(String(greeting))!
  return { url, close: () => void server.kill() }
}
