import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { allSaved } from '../settings/save-json.ts'
import { ServerNicknameService } from './service.ts'

let folder: string
let community: Server
/** The tags that the directory was asked for with. */
let asked: (string | undefined)[]
let items: Record<string, object>

beforeEach(async () => {
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
  folder = mkdtempSync(join(tmpdir(), 'nicknames-'))
  asked = []
  items = {}
  community = createServer(({ headers: { 'if-none-match': tag } }, response) => {
    asked.push(tag)
    const etag = String(Object.keys(items).length)
    response.writeHead(tag === `"${etag}"` ? 304 : 200).end(JSON.stringify({ ok: true, etag, items }))
  })
  await once(community.listen(0, '127.0.0.1'), 'listening')
  vi.stubEnv('BRONDAL_COMMUNITY_URL', `http://127.0.0.1:${(community.address() as AddressInfo).port}`)
})

afterEach(async () => {
  community.closeAllConnections()
  community.close()
  await allSaved()
  rmSync(folder, { recursive: true })
  vi.useRealTimers()
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
})

test('a known nickname asks nobody, a strange one asks for everything, and a return for what is new', async () => {
  items = { Home: { host: '10.0.0.1', port: 9987 } }
  const first = new ServerNicknameService(folder)
  const home = { nickname: 'home', connectAddress: '10.0.0.1:9987' }
  expect(await first.tryResolveForConnect('home')).toEqual(home)
  await allSaved()

  const nicknames = new ServerNicknameService(folder)
  expect(await nicknames.tryResolveForConnect('home')).toEqual(home)
  expect(asked).toEqual([undefined])
  expect(await nicknames.tryResolveForConnect('strange')).toBeUndefined()
  expect(await nicknames.tryResolveForConnect('home', { isReconnect: true })).toEqual(home)
  expect(asked).toEqual([undefined, undefined, '"1"'])
})

test.each([
  { entry: { host: 'fe80::1', port: 9988 }, leadsTo: '[fe80::1]:9988' },
  { entry: { host: ' voice.example ', port: '9987' }, leadsTo: 'voice.example:9987' },
  { entry: { host: 'voice.example/?password=', port: 9987 } },
  { entry: { host: 'voice.example', port: 70_000 } },
  { entry: { host: '', port: 9987 } },
])('an entry with $entry leads to $leadsTo', async ({ entry, leadsTo }) => {
  items = { somewhere: entry }
  const target = await new ServerNicknameService(folder).tryResolveForConnect('somewhere')
  expect(target?.connectAddress).toBe(leadsTo)
})

test('a community that is away is in the log once, and what was known goes on leading somewhere', async () => {
  items = { home: { host: '10.0.0.1', port: 9987 } }
  const nicknames = new ServerNicknameService(folder)
  await nicknames.tryResolveForConnect('home')
  community.closeAllConnections()
  community.close()
  for (const name of ['strange', 'home', 'stranger'])
    await nicknames.tryResolveForConnect(name, { isReconnect: true })
  expect(await nicknames.tryResolveForConnect('home')).toBeDefined()
  expect(vi.mocked(console.warn).mock.calls).toEqual([
    [expect.stringMatching(/^\[community\] 127\.0\.0\.1:\d+ does not answer:$/), 'ECONNREFUSED'],
  ])
})
