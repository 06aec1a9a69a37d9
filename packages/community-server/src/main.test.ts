import { type ChildProcess, spawn } from 'node:child_process'
import { randomInt } from 'node:crypto'
import { once } from 'node:events'
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { giveWay } from '@brondal/serving/give-way.ts'
import { ownFolder } from '@brondal/serving/own-folder.ts'
import { lockFile } from '@brondal/shell/system/single-instance.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { passwordHash } from './accounts/passwords.ts'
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

test('whoever had an account at an older server keeps it, also at the one that npm start had for itself', async () => {
  const { folder, formerFolder } = await newHome()
  const [bert, otherAda] = [
    { ...ADA, username: 'Bert' },
    { ...ADA, password: 'another horse' },
  ]
  const old = await leaveOldFile(folder, [otherAda])
  await leaveOldFile(formerFolder, [ADA, bert])
  const end = lockFile(join(folder, 'server.lock'))!
  await expect(startCommunityServer({ folder })).rejects.toThrow('Another server has the folder')
  end()

  const log = vi.fn()
  for (const _ of ['first start', 'next start']) {
    const server = await startCommunityServer({ folder, log })
    const byEmail = { ...otherAda, username: 'ada@example.org' }
    for (const account of [bert, otherAda, byEmail, { ...ADA, username: 'Ada_2' }])
      expect(await canLogIn(server, account)).toBe(true)
    const nicknames = await (await fetch(`${server.url}/api/server-nickname.php`)).text()
    expect(nicknames).toMatch(/home-of-Ada.*home-of-Bert/)
    await server.close()
  }
  expect(log.mock.calls).toEqual([
    [expect.stringContaining('takes over from community.json')],
    [expect.stringContaining('is called "Ada_2" now')],
  ])
  expect(await readFile(join(folder, 'community.json'), 'utf8')).toBe(old)
})

test('people learn what is kept of them, and have it deleted wherever it stands', async () => {
  const { home, folder, formerFolder } = await newHome()
  const bert = { ...ADA, username: 'Bert' }
  await leaveOldFile(folder, [ADA, bert])
  await leaveOldFile(formerFolder, [{ ...ADA, username: 'Ada2' }])
  await writeFile(join(folder, 'community-damaged-1.db'), 'Ada')
  const asked = startMain('--port', '0', '--show-account', 'Ada', '--delete-account', 'ada@example.org')
  let says = ''
  for await (const text of asked.stdout!) {
    says += text
    if (says.includes('is deleted')) break
  }
  asked.kill('SIGKILL')
  await once(asked, 'exit')
  expect(says).toMatch(/username: 'Ada',.*devices: \[ 'desk' \],.*nickname: 'home-of-Ada'/s)
  expect(says).not.toMatch(/hash/i)
  expect(await filesWith(home, /Ada\b/)).toEqual([])

  const log = vi.fn()
  const after = await startCommunityServer({ folder, log })
  expect([await canLogIn(after, ADA), await canLogIn(after, bert)]).toEqual([false, true])
  for (const name of ['Bert', 'Ada2']) await after.deleteAccount(name)
  expect(await canLogIn(after, bert)).toBe(false)
  expect(await filesWith(home, /@example/)).toEqual([])
  await after.close()
  // No accounts are no damage.
  await (await startCommunityServer({ folder, log })).close()
  expect(log).not.toHaveBeenCalled()
})

async function filesWith(folder: string, text: RegExp): Promise<string[]> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true })
  const files = entries
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name))
  const texts = await Promise.all(files.map((file) => readFile(file, 'latin1')))
  return files.filter((_, index) => text.test(texts[index]!))
}

async function newHome() {
  const home = await mkdtemp(join(tmpdir(), 'accounts-'))
  onTestFinished(() => rm(home, { recursive: true }))
  vi.stubEnv('XDG_CONFIG_HOME', home)
  vi.stubEnv('BRD_USER_DATA_DIR', join(home, 'user data'))
  return {
    home,
    folder: ownFolder('community server'),
    formerFolder: join(home, 'user data/community-server'),
  }
}

/** As servers wrote it that had no database yet. */
async function leaveOldFile(folder: string, people: (typeof ADA)[]): Promise<string> {
  const accounts = people.map(async ({ username, password }) => ({
    id: randomInt(1, 2 ** 47),
    username,
    email: `${username}@example.org`,
    passwordHash: await passwordHash(password),
    authKeys: [{ device: 'desk', hash: 'hash of a key' }],
    isStaff: false,
    isPremium: false,
    badges: [],
    equipped: [],
  }))
  const nicknames = (await Promise.all(accounts)).map(({ id, username }, index) => ({
    id: index + 1,
    accountId: id,
    nickname: `home-of-${username}`,
    targetType: 'domain',
    host: 'localhost',
    port: 9987,
    lastUsedAt: Date.now(),
  }))
  const old = JSON.stringify({
    accounts: await Promise.all(accounts),
    nicknames,
    lastNicknameId: people.length,
  })
  await mkdir(folder, { recursive: true })
  await writeFile(join(folder, 'community.json'), old)
  return old
}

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
