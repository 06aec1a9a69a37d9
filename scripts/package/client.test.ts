import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, globSync, mkdirSync, mkdtempSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { PRODUCT } from '@brondal/shared/product.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer } from '@brondal/voice-server/server.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { newUserDataFolder, type RunningApp, startApp } from '../../apps/desktop/src/testing/app-driver.ts'
import { communityFileIn } from './client.ts'
import { installClient } from './testing.ts'

const place = mkdtempSync(join(tmpdir(), 'installed-'))
const folder = join(place, PRODUCT.name)
const env = {
  HOME: place,
  TMPDIR: place,
  // As if it belonged to somebody else.
  XDG_CACHE_HOME: '/dev/null',
  NODE_COMPILE_CACHE: undefined,
  BRD_USER_DATA_DIR: join(place, 'only for checkouts'),
}
let program: string
let app: RunningApp | undefined

beforeAll(async () => {
  program = await installClient(join(place, "it's $(touch x) ö"), '2.0.1-3')
  await newUserDataFolder(folder)
})
afterAll(async () => {
  await app?.close()
  rmSync(place, { recursive: true, maxRetries: 5 })
})

const start = async (more = {}) => {
  app = await startApp({ program, folder, env: { ...env, ...more } })
  return (request: string, payload?: unknown) =>
    app!.page.evaluate(`brondal.invoke('${request}', ${JSON.stringify(payload)})`)
}

test('an installed client knows its version, starts plugins, and answers links and log-ins by its program', async () => {
  const server = await startVoiceServer()
  const ask = await start()
  expect(await ask('app.getAboutInfo')).toMatchObject({
    version: '2.0.1-3',
    buildTimestamp: expect.any(Number),
  })
  expect(app!.log()).toContain('version 2.0.1-3')

  const source = join(place, 'plugin')
  const manifest = { id: 'tester', name: 'Tester', version: '1', permissions: [], entry: 'main.js' }
  mkdirSync(source)
  writeFileSync(join(source, 'manifest.json'), JSON.stringify(manifest))
  writeFileSync(
    join(source, 'main.js'),
    `import { readFileSync } from 'node:fs'
    export function activate({ log }) {
      try { readFileSync('/etc/passwd') } catch ({ code }) { log.info('kept inside:', code) }
    }`,
  )
  await ask('plugins.install', source)
  await ask('plugins.enable', 'tester')
  await soon(() => expect(app!.log()).toContain('kept inside: ERR_ACCESS_DENIED'))

  expect(await ask('app.setAutostart', { enabled: true })).toMatchObject({ enabled: true })
  const link = `bdl2server://127.0.0.1?port=${server.port}&nickname=Ada`
  // As the system does when somebody opens it.
  const second = spawn(program, [link], {
    env: { ...process.env, ...env, XDG_CONFIG_HOME: place },
    stdio: 'ignore',
  })
  expect(await once(second, 'exit')).toEqual([0, null])
  await app!.page.waitForSelector('[role=treeitem] ::-p-text(Ada)')
  await app!.close()
  await server.close()
  // In the temporary folder, other users of the computer could put scripts for it.
  expect(existsSync(join(place, 'node-compile-cache'))).toBe(false)
})

test.each([
  { packedFor: '', favourites: [], updates: false },
  { packedFor: 'https://friends.example/brondal', favourites: ['friends.example'], updates: true },
])('packed for "$packedFor", a client offers what it can get from there', async (row) => {
  writeFileSync(communityFileIn(dirname(program)), row.packedFor)
  const ask = await start({ BRONDAL_COMMUNITY_URL: '' })
  const favourites = (await ask('bookmarks.list')) as { address: string }[]
  expect(favourites.map(({ address }) => address)).toEqual(row.favourites)
  expect(await app!.page.evaluate(`brondal.served.includes('updater.check')`)).toBe(row.updates)
  await app!.close()
})

test('an update that was cut short leaves a client that starts', async () => {
  const resources = join(dirname(program), 'resources')
  renameSync(resources, `${resources}.old`)
  const ask = await start()
  expect(await ask('app.getVersion')).toBe('2.0.1-3')
})

test('nobody installs tests, servers or secrets', () => {
  const files = globSync(
    '**/{*.test.ts,testing,bench,voice-server,community-server,video-site,private-key*}',
    {
      cwd: dirname(program),
    },
  )
  expect(files).toEqual([])
})
