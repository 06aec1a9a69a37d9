import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { expect, test } from 'vitest'
import { openAccount } from './accounts/accounts.ts'
import { accountRoutes } from './accounts/routes.ts'
import { newAuthKey } from './auth-keys.ts'
import { openCommunity } from './community.ts'
import type { Ask } from './http.ts'
import { nicknameRoutes } from './nicknames/routes.ts'
import { serverListRoutes } from './server-list/routes.ts'
import { startPageRoutes } from './start-page/routes.ts'

setFlagsFromString('--expose-gc')
const collectGarbage: () => void = runInNewContext('gc')

const ROUTES = { ...accountRoutes, ...nicknameRoutes, ...serverListRoutes, ...startPageRoutes }
const ADA = { username: 'Ada', password: 'correct horse' }
const LOGIN = 'POST /?web-api/v1/login'
const NICKNAME = { action: 'create', nickname: 'home-of-somebody', target_type: 'domain', port: 9987 }
const SERVER = {
  port: 9987,
  clients_online: 1,
  max_clients: 64,
  has_password: false,
  can_create_channels: true,
}
/** Longer texts are not counted: Node.js has another place for them. */
const LONG = 1_000_000
const [blanks, letters] = [' '.repeat(LONG), 'a'.repeat(LONG)]
const form = (fields: Record<string, string>) => Buffer.from(`${new URLSearchParams(fields)}`)
const json = (value: object) => Buffer.from(JSON.stringify(value))

test.each([
  {
    what: 'a new account',
    route: 'POST /account',
    body: form({ ...ADA, username: 'Somebody_else', more: letters }),
  },
  { what: 'a device', route: LOGIN, body: form({ ...ADA, device_id: letters }) },
  { what: 'a name that nobody has', route: LOGIN, body: form({ ...ADA, username: letters }) },
  {
    what: 'a nickname',
    route: 'POST /api/server-nickname.php',
    body: json({ ...NICKNAME, host: `voice.somebody.example${blanks}` }),
  },
  {
    what: 'a listed server',
    route: 'POST /api/servers',
    body: json({ ...SERVER, name: `Home of somebody${blanks}` }),
  },
])('of $what no more stays in memory than there is to remember', async ({ route, body }) => {
  const community = await openCommunity(undefined, () => {})
  const account = await openAccount(community, ADA, '192.0.2.1')
  const headers = { 'content-type': 'application/json', 'x-forum-auth': newAuthKey(account, 'desk') }
  const usedBytes = () => {
    collectGarbage()
    return process.memoryUsage().heapUsed
  }
  const before = usedBytes()
  const ask = { community, headers, address: '192.0.2.1', say: (key: string) => key }
  await ROUTES[route]!({ ...ask, body: String(body) } as unknown as Ask)
  expect(usedBytes() - before).toBeLessThan(LONG / 2)
  // What nobody needs any more would not count.
  await community.save()
})
