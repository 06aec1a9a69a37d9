import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { giveWay } from '@brondal/serving/give-way.ts'
import { ownFolder } from '@brondal/serving/own-folder.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startCommunityServer } from './server.ts'

const ADA = { username: 'Ada', password: 'correct horse' }

test('a server for friends takes the port of a small one, and keeps the accounts without being told where', async () => {
  const small = await startCommunityServer({ folder: ownFolder('community server') })
  giveWay(small.port, () => small.close())
  const start = () => startMain('--port', String(small.port))

  const first = start()
  expect(String(await once(first.stdout!, 'data'))).toContain(ownFolder('community server'))
  const form = new URLSearchParams(ADA)
  const { status } = await fetch(`${small.url}/account`, { method: 'POST', body: form })
  expect(status).toBe(200)
  // It has the folder, whatever port another one takes.
  expect(await text(startMain('--port', '0').stderr!)).toMatch(/^Another server has the folder/)
  first.kill('SIGINT')
  await once(first, 'exit')

  await once(start().stdout!, 'data')
  expect(await canLogIn(small, ADA)).toBe(true)
})

test('whoever had an account at the former server of npm start keeps it', async () => {
  const home = await mkdtemp(join(tmpdir(), 'accounts-'))
  onTestFinished(() => rm(home, { recursive: true }))
  vi.stubEnv('XDG_CONFIG_HOME', home)
  vi.stubEnv('BRD_USER_DATA_DIR', join(home, 'user data'))
  const folder = ownFolder('community server')
  const [bert, otherAda] = [
    { ...ADA, username: 'Bert' },
    { ...ADA, password: 'another horse' },
  ]
  await (await startCommunityServer({ folder, accounts: [otherAda] })).close()
  const former = { folder: join(home, 'user data/community-server'), accounts: [ADA, bert] }
  await (await startCommunityServer(former)).close()

  const log = vi.fn()
  for (const _ of ['first start', 'next start']) {
    const server = await startCommunityServer({ folder, log })
    for (const account of [bert, otherAda, { ...ADA, username: 'Ada_2' }])
      expect(await canLogIn(server, account)).toBe(true)
    await server.close()
  }
  expect(log.mock.calls).toEqual([[expect.stringContaining('is called "Ada_2" now')]])
})

async function canLogIn({ url }: { url: string }, account: typeof ADA): Promise<boolean> {
  const asked = { method: 'POST', body: new URLSearchParams(account) }
  const { success } = (await (await fetch(`${url}/?web-api/v1/login`, asked)).json()) as { success: boolean }
  return success
}

function startMain(...options: string[]): ChildProcess {
  const server = spawn(process.execPath, [join(import.meta.dirname, 'main.ts'), ...options])
  onTestFinished(() => void server.kill('SIGKILL'))
  return server
}
