import { mkdir, mkdtemp, readdir, readFile, rm, truncate, writeFile } from 'node:fs/promises'
import type { IncomingMessage } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startCommunityServer } from '../server.ts'
import { openReportFolder } from './folder.ts'

const MEGABYTE = 1024 ** 2
const PROBLEM = { problem: 'It stutters', guest_email: 'ada@voice.test' }
const log = (bytes = 10, name = '../a.log') => new File([new Uint8Array(bytes)], name)

const disk = vi.hoisted(() => ({ blocks: 9, bavail: 9, bsize: 1024 ** 3 }))
const measure = vi.hoisted(() => vi.fn(async () => disk))
vi.mock('node:fs/promises', async (original) => ({ ...(await original<object>()), statfs: measure }))

/** A server with its form, as somebody has it open in a browser. */
async function openForm(path = '/bug-report') {
  const folder = await mkdtemp(join(tmpdir(), 'reports-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  const told: string[] = []
  const server = await startCommunityServer({ folder, log: (text) => told.push(text) })
  onTestFinished(() => server.close())
  const page = await fetch(server.url + path)
  const cookie = page.headers.get('set-cookie')!.split(';')[0]!
  const [, token = ''] = /name="csrf_token" value="([^"]+)"/.exec(await page.text()) ?? []
  return {
    url: server.url + path,
    reports: join(folder, 'reports'),
    told,
    async send(fields: Record<string, string | undefined>, files: File[] = [log()]) {
      const body = new FormData()
      for (const [name, value] of Object.entries({ csrf_token: token, ...fields }))
        body.set(name, value ?? '')
      for (const file of files) body.append('log_files[]', file)
      const answer = await fetch(server.url + path, { method: 'POST', body, headers: { cookie } })
      return { status: answer.status, text: await answer.text() }
    },
  }
}

test('a report lies in a folder of its own, which the console names', async () => {
  const { send, reports, told } = await openForm()
  const sent = await send({ ...PROBLEM, problem: 'It\r\nstutters \x1b[2J' }, [log(), log(5, 'x.exe')])
  expect(sent).toEqual({ status: 200, text: expect.stringContaining('class="fr-success"') })
  const [name = ''] = await readdir(reports)
  expect(told).toEqual([expect.stringContaining(join(reports, name))])
  expect((await readdir(join(reports, name))).sort()).toEqual(['file-1.log', 'file-2', 'report.txt'])
  expect(await readFile(join(reports, name, 'report.txt'), 'utf8')).toBe(
    'problem\nIt\nstutters [2J\n\nguest_email\nada@voice.test\n\nfiles\nfile-1.log: a.log\nfile-2: x.exe\n',
  )
})

test.each([
  { when: 'its page is that of somebody else', fields: { csrf_token: 'x' }, says: 'open for too long' },
  { when: 'a program spreads advertisements', fields: { website: 'x' }, says: 'invalid' },
  { when: 'nobody can be asked', fields: { guest_email: 'ada' }, says: 'no email address' },
  { when: 'there is no log', files: [], says: 'Without logs' },
  { when: 'there are too many files', files: [log(), log(), log(), log()], says: 'at most 3 files' },
  { when: 'a file is too large', files: [log(50 * MEGABYTE + 1)], says: 'of 50 MB each' },
  { when: 'all is too large', files: [log(40 * MEGABYTE), log(40 * MEGABYTE)], says: 'too much at once' },
  { when: 'a text is too long', fields: { problem: 'x'.repeat(40_000) }, says: 'too much' },
  {
    when: 'there are many texts',
    fields: { a: 'x'.repeat(20_000), b: 'x'.repeat(20_000) },
    says: 'too much',
  },
])('a report is refused in words and leaves nothing when $when', async ({ fields, files, says }) => {
  const { send, reports } = await openForm()
  const { status, text } = await send({ ...PROBLEM, ...fields }, files)
  expect(status).toBeGreaterThanOrEqual(400)
  expect(text).toContain('class="fr-error"')
  expect(text).toContain(says)
  expect(await readdir(reports).catch(() => [])).toEqual([])
})

test('a form that breaks off in a file that nobody keeps ends nothing else', async () => {
  const { send, url } = await openForm()
  const body = '--x\r\nContent-Disposition: form-data; name="log"; filename="a.log"\r\n\r\nIt stut'
  const headers = { 'Content-Type': 'multipart/form-data; boundary=x' }
  expect(await fetch(url, { method: 'POST', body, headers })).toMatchObject({ status: 500 })
  expect(await send(PROBLEM)).toMatchObject({ status: 200 })
})

test.each([
  { when: 'there is room', blocks: 9, bavail: 70, status: 200, says: 'A report has come' },
  { when: 'there is none to spare', blocks: 9, bavail: 60, status: 507, says: 'The disk is nearly full' },
  { when: 'it does not tell its size', blocks: 0, bavail: 0, status: 200, says: 'A report has come' },
])('reports leave room for others on a disk where $when', async ({ blocks, bavail, status, says }) => {
  const usual = { ...disk }
  onTestFinished(() => void Object.assign(disk, usual))
  Object.assign(disk, { blocks, bavail, bsize: MEGABYTE })
  const { send, told } = await openForm()
  expect(await send(PROBLEM)).toMatchObject({ status })
  expect(told).toEqual([expect.stringContaining(says)])
})

test('nobody sends more than their share, and all together no more than there is room for', async () => {
  const { send, reports } = await openForm()
  const folder = openReportFolder(join(reports, '..'), () => {})
  const kind = { name: 'x', mustBeSound() {}, check() {} }
  const take = (address: string, body: Readable, headers: Record<string, string>) =>
    folder.take(
      Object.assign(body, { headers, setTimeout() {} }) as unknown as IncomingMessage,
      address,
      kind,
    )

  // What is only announced takes no room from others.
  const announced = Array.from({ length: 60 }, () => new Readable({ read() {} }))
  const headers = {
    'content-length': String(70 * MEGABYTE),
    'content-type': 'multipart/form-data; boundary=x',
  }
  const cut = announced.map((body, count) => take(`192.0.2.${count}`, body, headers).catch(() => {}))
  const form = new FormData()
  form.append('file', log())
  const sent = new Response(form)
  const body = Readable.from([Buffer.from(await sent.arrayBuffer())])
  await take('192.0.2.1', body, { 'content-type': sent.headers.get('content-type')! })
  for (const body of announced) body.destroy()
  await Promise.all(cut)

  measure.mockClear()
  const refusals = Array.from({ length: 301 }, () =>
    take('198.51.100.7', Readable.from([]), { 'content-length': '0' }).catch(({ key }) => key),
  )
  expect(new Set(await Promise.all(refusals.slice(0, 300)))).toEqual(new Set(['request.invalid']))
  expect(await refusals[300]).toBe('report.tooMany')
  // All that is kept is measured once for many, or nobody else would be answered meanwhile.
  expect(measure.mock.calls.length).toBeLessThan(100)

  const [kept = ''] = await readdir(reports)
  await rm(join(reports, kept), { recursive: true })
  await mkdir(join(reports, 'kept'))
  await writeFile(join(reports, 'kept', 'file-1.dmp'), '')
  await truncate(join(reports, 'kept', 'file-1.dmp'), 2048 * MEGABYTE)
  expect(await send(PROBLEM)).toMatchObject({ status: 507 })
  expect(await readdir(reports)).toEqual(['kept'])
})
