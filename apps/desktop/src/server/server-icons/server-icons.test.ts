import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Writable } from 'node:stream'
import { crc32 } from 'node:zlib'
import { app } from '@brondal/shell/app.ts'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { TestSession } from '../../session/test-session.ts'
import { openServerOperations, openTestServer, refusal, type TestServer } from '../testing.ts'
import { deleteServerIcon, uploadServerIcon } from './changes.ts'
import { resolveIcon } from './icons.ts'
import { listServerIcons } from './list.ts'
import { serverIcons } from './subject.ts'

const PNG = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==',
  'base64',
)
/** Its header says 65,535 × 65,535 pixels. */
const HUGE = Buffer.from(PNG).fill(Buffer.from([0, 0, 255, 255]), 16, 24)
const loaded = { status: 'loaded', url: `data:image/png;base64,${PNG.toString('base64')}` }

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'icons-'))
  app.setPath('userData', folder)
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
  vi.useFakeTimers({ toFake: ['performance'], shouldAdvanceTime: true })
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
  rmSync(folder, { recursive: true })
})

describe('on a server', () => {
  let server: TestServer
  let ada: TestSession
  let bob: TestSession

  beforeEach(async () => {
    server = await openTestServer()
    ada = await server.enter('Ada')
    bob = await server.enter('Bob')
  })
  afterEach(() => server.close())

  test('whoever uploads an icon gives it to all, and takes it from all', async () => {
    const file = join(folder, 'star.png')
    writeFileSync(file, PNG)
    const { iconId } = await uploadServerIcon(ada.session, file)
    expect(iconId).toBe(crc32(PNG))
    const { icons } = await listServerIcons(bob.session)
    expect(icons).toEqual([{ id: iconId, size: PNG.length }])

    // What Ada has stored on this computer is not what Bob gets.
    rmSync(join(folder, 'server-icons'), { recursive: true })
    // Icons wait until everything else is there.
    vi.advanceTimersByTime(20_000)
    expect(await resolveIcon(bob.session, { iconId })).toEqual(loaded)
    expect(readdirSync(join(folder, 'server-icons'))).toEqual([expect.stringMatching(`-${iconId}.bin`)])

    writeFileSync(file, HUGE)
    await expect(uploadServerIcon(ada.session, file)).rejects.toThrow('zu groß')
    await expect(deleteServerIcon(bob.session, iconId)).rejects.toMatchObject({ id: 2568 })
    await deleteServerIcon(ada.session, iconId)
    expect((await listServerIcons(bob.session)).icons).toEqual([])
    expect(readdirSync(join(folder, 'server-icons'))).toEqual([])
    expect(ada.sent('serverIcons.changed')).toEqual([
      { iconId, action: 'uploaded' },
      { iconId, action: 'deleted' },
    ])
  })
})

/** A server that does with each download what the test says next, and the last thing for ever. */
function openDownloads(...answers: (Buffer | Error | bigint)[]) {
  const { session, model } = openServerOperations()
  const asked: string[] = []
  let fetched = 0
  Object.assign(model.client!, {
    getResolvedHost: () => 'voice.example',
    async fileTransferInitDownload(_channel: bigint, name: string) {
      asked.push(name)
      const answer = answers.length > 1 ? answers.shift() : answers[0]
      if (answer instanceof Error) throw answer
      return { host: '', size: typeof answer === 'bigint' ? answer : BigInt(answer!.length), answer }
    },
    async downloadFileData(_host: string, { answer }: { answer: Buffer }, target: Writable) {
      fetched++
      target.end(answer)
    },
  })
  return {
    asked,
    fetched: () => fetched,
    session,
    resolve: (iconId = 5000) => resolveIcon(session, { iconId }),
  }
}

const missing = refusal(2051, 'file not found')
const timeout = Object.assign(new Error('connect ETIMEDOUT'), { code: 'ETIMEDOUT' })

test.each([
  {
    when: 'bears its negative name',
    id: 2 ** 32 - 1,
    answers: [missing, PNG],
    asked: ['/icon_4294967295', '/icon_-1'],
    icon: loaded,
  },
  {
    when: 'comes at the second try',
    answers: [timeout, PNG],
    asked: ['/icon_5000', '/icon_5000'],
    icon: loaded,
  },
  { when: 'is not there', answers: [missing, PNG], asked: ['/icon_5000'], icon: { status: 'error' } },
  {
    when: 'is no image',
    answers: [Buffer.from('<svg/>')],
    asked: ['/icon_5000'],
    icon: { errorMessage: 'Unbekanntes Icon-Format' },
  },
  {
    when: 'unpacks to gigabytes',
    answers: [HUGE],
    asked: ['/icon_5000'],
    icon: { errorMessage: 'Dieses Bild ist zu groß.' },
  },
  { when: 'is one of ours', id: 600, answers: [PNG], asked: [], icon: { spriteId: 'client-group_600' } },
  { when: 'belongs to nobody', id: 700, answers: [PNG], asked: [], icon: { status: 'empty' } },
])('an icon that $when', async ({ id, answers, asked, icon }) => {
  const downloads = openDownloads(...answers)
  expect(await downloads.resolve(id)).toMatchObject(icon)
  // What came of it is known from then on.
  expect(await downloads.resolve(id)).toMatchObject(icon)
  expect(downloads.asked).toEqual(asked)
})

test('an icon as large as a film is refused before any of it is fetched', async () => {
  const downloads = openDownloads(1_048_577n)
  expect(await downloads.resolve()).toMatchObject({ status: 'error' })
  expect(downloads.fetched()).toBe(0)
})

test('a server that does not answer is left alone for eight seconds', async () => {
  const downloads = openDownloads(timeout, timeout, PNG)
  expect(await downloads.resolve()).toMatchObject({
    errorMessage: expect.stringContaining('ETIMEDOUT'),
    isTemporary: true,
  })
  vi.advanceTimersByTime(7_000)
  expect(await downloads.resolve()).toMatchObject({ errorMessage: 'Icon download backoff (antiflood)' })
  vi.advanceTimersByTime(1_000)
  expect(await downloads.resolve()).toEqual(loaded)
})

test('a server that claims the id of another one neither gives it icons nor gets any', async () => {
  const at = (connectedAddress: string, image: Buffer) => {
    const downloads = openDownloads(image)
    const virtualserver_unique_identifier = 'claimed'
    Object.assign(downloads.session.model, {
      connectedAddress,
      serverProperties: { virtualserver_unique_identifier },
    })
    return downloads
  }
  const other = Buffer.concat([PNG, Buffer.from('other')])
  await at('evil.example', other).resolve()
  expect(await at('voice.example', PNG).resolve()).toEqual(loaded)
  const again = at('Voice.example:9987', other)
  expect([await again.resolve(), again.asked]).toEqual([loaded, []])
})

test('a missing icon is looked for again when somebody new comes with it, or a new channel', async () => {
  const { commands } = serverIcons
  const { session, resolve, asked } = openDownloads(missing)
  await resolve()
  commands.notifycliententerview(session, { client_icon_id: '5000' })
  await resolve()
  commands.notifychannelcreated(session, { channel_icon_id: '5000' })
  await resolve()
  expect(asked).toHaveLength(3)
})

test('many icons come one after the other, and none twice', async () => {
  const downloads = openDownloads(PNG)
  const startedAt = performance.now()
  await Promise.all([5001, 5002, 5003, 5002, 5001].map((id) => downloads.resolve(id)))
  expect(downloads.asked.sort()).toEqual(['/icon_5001', '/icon_5002', '/icon_5003'])
  expect(performance.now() - startedAt).toBeGreaterThanOrEqual(700)
})

test('a server that invents icons for ever does not fill the disk', async () => {
  const large = Buffer.concat([PNG, Buffer.alloc(1024 * 1024 - PNG.length)])
  const downloads = openDownloads(large)
  for (let iconId = 5000; iconId < 5100; iconId++) {
    expect(await downloads.resolve(iconId)).toMatchObject({ status: 'loaded' })
    vi.advanceTimersByTime(350)
  }
  expect(readdirSync(join(folder, 'server-icons'))).toHaveLength(64)
})
