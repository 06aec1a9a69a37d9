import { mkdir, mkdtemp, readdir, readFile, rm, utimes, writeFile } from 'node:fs/promises'
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { basename, dirname, join } from 'node:path'
import { Readable } from 'node:stream'
import { startCommunityServer } from '@brondal/community-server/server.ts'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { resolveUploadFiles, sendCrashReport } from './crash-report.ts'
import { uploadFeatureRequest } from './feature-request.ts'
import { uploadProblemReport } from './problem-report.ts'
import { redactLogFiles, removeLeftCopies } from './redaction/redacted-logs.ts'
import { findRecentLogs } from './session-logs.ts'
import { extractCsrf, readOutcome } from './web-form/answer-page.ts'
import { httpRequest } from './web-form/http-request.ts'
import { submitReport } from './web-form/submit.ts'

const LOG = '[2031-05-04 20:15:16.123] [INFO] connect target ada-server:9987 (input=ada-server)\n'

let folder: string
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'reports-'))
  vi.stubEnv('TMPDIR', folder)
  await mkdir(join(folder, 'logs'))
})
afterEach(async () => {
  vi.unstubAllEnvs()
  await rm(folder, { recursive: true })
})

/** In the order in which they were written. */
async function writeLogs(sizes: Record<string, number>): Promise<string> {
  for (const [index, [name, size]] of Object.entries(sizes).entries()) {
    const path = join(folder, 'logs', name)
    await writeFile(path, LOG.repeat(Math.ceil(size / LOG.length)).slice(0, size))
    await utimes(path, index, index)
  }
  return join(folder, 'logs')
}

test.each([
  { when: 'a start has only shown a crash', sizes: { a: 5000, b: 1000, c: 1000 }, chosen: ['a', 'c'] },
  { when: 'there are enough sessions', sizes: { a: 2048, b: 5000, c: 2047 }, chosen: ['b', 'a'] },
  { when: 'a log is empty', sizes: { a: 0, b: 3000 }, chosen: ['b'] },
])('the newest sessions are chosen when $when', async ({ sizes, chosen }) => {
  const logs = Object.entries(sizes).map(([name, size]) => [`client-${name}.log`, size])
  const found = await findRecentLogs(await writeLogs({ ...Object.fromEntries(logs), 'update.log': 9000 }))
  expect(found).toEqual(chosen.map((name) => join(folder, 'logs', `client-${name}.log`)))
})

test('what people report arrives with logs that name nobody, and leaves no copies', async () => {
  const logsDir = await writeLogs({ 'client-a.log': 3000, 'client-b.log': 3000, 'client-c-7.log': 500 })
  const kept = await community()
  const report = {
    description: ' It stutters\n<b> ',
    email: 'ada@voice.test',
    attachLogs: true,
    clientVersion: '2',
  }
  const redactLogs = async () => redactLogFiles(await findRecentLogs(logsDir))
  const files = ['client-b.log', 'client-a.log']
  expect(await uploadProblemReport({ ...report, redactLogs })).toMatchObject({ ok: true, files })

  const dumpPath = join(folder, 'crash_dumps', 'crash-7.dmp')
  await mkdir(join(folder, 'crash_dumps'))
  await writeFile(dumpPath, Buffer.alloc(20 * 1024 ** 2, 7))
  const shares: number[] = []
  const crash = {
    email: 'ada@voice.test',
    note: 'I talked',
    files: await resolveUploadFiles(dumpPath),
    clientVersion: '2',
    osPlatform: 'linux',
  }
  const sending = { progress: (share: number) => shares.push(share), signal: AbortSignal.timeout(60_000) }
  expect(await sendCrashReport(crash, sending)).toMatchObject({
    ok: true,
    files: ['crash-7.dmp', 'client-c-7.log', 'client-b.log'],
  })
  expect([shares.length > 100, shares.at(-1)]).toEqual([true, 1])

  const wish = { title: 'Songs', description: 'I miss them', name: '', email: '', clientVersion: '2' }
  expect(await uploadFeatureRequest(wish)).toMatchObject({ ok: true })

  const [problem, crashed, wished] = await kept()
  expect(problem).toMatchObject({
    'report.txt': expect.stringContaining('It stutters\n<b>'),
    'file-1.log': expect.stringContaining('connect target <server-1>:9987 (input=<server-1>)'),
    'file-2.log': expect.not.stringContaining('ada'),
  })
  expect(Object.keys(crashed!)).toEqual(['file-1.dmp', 'file-2.log', 'file-3.log', 'report.txt'])
  expect(crashed!['file-1.dmp']).toHaveLength(20 * 1024 ** 2)
  expect(crashed!['report.txt']).toContain('User note: I talked')
  expect(wished!['report.txt']).toContain('(sent from Brondal 2 2)')
  expect((await readdir(folder)).filter((name) => name.startsWith('brondal-report-'))).toEqual([])
})

test('the copies of a program that was killed go with the next start, and those in use stay', async () => {
  const logs = [join(await writeLogs({ 'client-a.log': 100 }), 'client-a.log')]
  const { paths } = await redactLogFiles(logs)
  // In a container, every run has the same number.
  for (const pid of [process.pid, 99_999_999])
    await mkdir(join(folder, `brondal-report-${pid}.1-a/b`), { recursive: true })
  await removeLeftCopies()
  const left = (await readdir(folder)).filter((name) => name.startsWith('brondal-report-'))
  expect(left).toEqual([basename(dirname(paths[0]!))])
})

/** Answers the files of all reports that it has got, one after the other, by their names. */
async function community(): Promise<() => Promise<Record<string, string>[]>> {
  const place = join(folder, 'community')
  const reports: string[] = []
  const log = (line: string) => reports.push(...line.split('A report has come: ').slice(1))
  const server = await startCommunityServer({ folder: place, log })
  onTestFinished(() => server.close())
  vi.stubEnv('BRONDAL_COMMUNITY_URL', server.url)
  return () => Promise.all(reports.map(readAll))
}

async function readAll(folder: string): Promise<Record<string, string>> {
  const names = (await readdir(folder)).sort()
  const texts = names.map(async (name) => [name, await readFile(join(folder, name), 'latin1')])
  return Object.fromEntries(await Promise.all(texts))
}

test('whoever has a report refused reads why', async () => {
  await community()
  const wish = { action: 'submit', title: 'Songs', description: '' }
  const address = `${process.env.BRONDAL_COMMUNITY_URL}/feature-requests`
  expect(await submitReport({ fields: wish, address })).toEqual({
    ok: false,
    error: 'server',
    message: 'Gib einen Titel und eine Beschreibung ein.',
  })
})

test.each([
  { when: 'nobody is there', error: 'network' },
  { when: 'the page is another one', answer: '<p>Hello', error: 'csrf_failed' },
  {
    when: 'the server falls silent',
    answer: undefined,
    timeoutMs: 200,
    error: 'network',
    message: 'request timed out',
  },
])('a report that cannot be sent says so when $when', async (given) => {
  const { error, message, timeoutMs } = given
  const listener: RequestListener = (_, response) => {
    if ('answer' in given && given.answer) response.end(given.answer)
  }
  const server = createServer(listener)
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  if (!('answer' in given)) server.close()
  onTestFinished(() => void server.closeAllConnections())
  const address = `http://127.0.0.1:${port}/`
  const sent = submitReport({ fields: {}, address, timeoutMs }).catch((failure: Error) => ({
    error: 'network',
    message: failure.message,
  }))
  expect(await sent).toMatchObject({ error, ...(message && { message }) })
})

test('a report has the time that a slow line needs for it, though nobody sees it go', async () => {
  const [length, timeoutMs] = [10_000, 100]
  // 64 kbit/s, and nobody talks meanwhile.
  const server = createServer((_, response) => void setTimeout(() => response.end('Danke'), length / 8))
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void server.close())
  const address = new URL(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`)
  const body = { length, pieces: () => Readable.from([Buffer.alloc(length)]) }
  const answer = await httpRequest(address, { method: 'POST', body, timeoutMs })
  expect(answer).toMatchObject({ status: 200, text: 'Danke' })
})

test.each([
  {
    page: '<div class="fr-error" id="x"><b>Zu</b> gro&#223; &amp; thank you</div>',
    error: 'server',
    says: 'Zu groß & thank you',
  },
  { page: '<div class="fr-success">Da</div>', status: 500, says: 'Da' },
  { page: '<h1>Na</h1><p>Danke, ist raus!</p>', says: 'Danke, ist raus!' },
  { page: 'Your report is in', says: 'Report submitted' },
  { page: '<p>Erfolgreich', says: null },
  { page: 'The data you submitted is too large', status: 413, error: 'unknown', says: 'HTTP 413' },
  { page: 'fr-error, thank you', error: 'unknown', says: 'HTTP 200' },
])('after "$page" people read "$says"', ({ page, status = 200, error, says }) => {
  expect(readOutcome(page, status)).toEqual({ ok: !error, ...(error && { error }), message: says })
})

test.each(['<div class="fr-error"', '>Danke, ist raus', ' name="csrf_token" value='])(
  'a long page of "%s" holds nobody up',
  (part) => {
    const page = part.repeat(2_000_000 / part.length)
    const before = process.threadCpuUsage()
    extractCsrf(page)
    readOutcome(page, 200)
    expect(process.threadCpuUsage(before).user).toBeLessThan(2_000_000)
  },
)
