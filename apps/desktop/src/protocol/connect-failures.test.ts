import { newLoginKey } from '@brondal/forum-trust/login-key.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { NativeProtocolClient } from './client.ts'
import type { NativeClientOptions } from './client-options.ts'
import { type FakeConnection, fakeModule } from './fake-connection.ts'

const natives = vi.hoisted(() => ({ load: vi.fn() }))
vi.mock('@brondal/native-bridge/load.ts', () => ({ loadNativeConnection: natives.load }))

let connections: FakeConnection[]
let happened: unknown[]

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'info').mockReturnValue()
  const fake = fakeModule()
  natives.load.mockReturnValue({ ok: true, module: fake.module })
  connections = fake.connections
  happened = []
})
afterEach(() => {
  expect(vi.getTimerCount()).toBe(0)
  vi.useRealTimers()
  vi.restoreAllMocks()
})

function newClient(options: NativeClientOptions = {}, address = 'server:9988') {
  return new NativeProtocolClient({ offset: 5n }, address, 'Ada', options)
    .on('connected', () => happened.push('connected'))
    .on('disconnected', (error) => happened.push(`disconnected ${error?.message}`))
}

/** Starts to connect, up to the first command of the handshake. */
async function reachServer(client: NativeProtocolClient) {
  const connecting = client.connect()
  await vi.advanceTimersByTimeAsync(0)
  const connection = connections.at(-1)!
  connection.options?.callback(0)
  await connecting
  return connection
}

test('a connect tells who we are, and is done when the server lets us in', async () => {
  const client = newClient({ serverPassword: 'a b', hwid: 'wrong', clientBadges: 'badge' }, '[::1]:9988')
  const connection = await reachServer(client)
  expect(connection.options).toMatchObject({ remote_host: '::1', remote_port: 9988, teamspeak: false })
  const joined = client.waitConnected()
  expect(connection.sent[0]).toEqual({
    name: 'handshakebegin',
    row: { intention: 0, authentication_method: 2, client_nickname: 'Ada', return_code: 'nc-1' },
  })
  connection.answer()
  await vi.advanceTimersByTimeAsync(0)
  const { name, row } = connection.sent[1]!
  expect([name, Object.keys(row).slice(-3), row.client_server_password, row.client_key_offset]).toEqual([
    'clientinit',
    ['client_default_token', 'hwid', 'client_badges'],
    'a b',
    '5',
  ])
  expect(row.hwid).toMatch(/^[0-9a-f]{32},[0-9a-f]{32}$/)

  connection.callback_command('initserver', { aclid: 3 })
  await joined
  expect([client.status, client.clientID()]).toEqual([2, 3])
  await disconnect(client)
  expect(happened).toEqual(['connected', 'disconnected undefined'])
  expect(connection).toMatchObject({ goodbyes: [''], destroyed: true })
})

test.each([
  {
    when: 'nobody answers',
    fail: () => vi.advanceTimersByTimeAsync(15_000),
    error: /Server antwortet nicht .* Prüfe Adresse und Port/,
  },
  {
    when: 'the module reports a code',
    fail: (link: FakeConnection) => link.options?.callback(4),
    error: 'error text 4',
  },
  {
    when: 'our own module reports a code',
    fail: (link: FakeConnection) => {
      link.error_message = () => 'connection refused'
      link.options?.callback(2)
    },
    error: 'Unter server:9988 läuft kein Server',
  },
  {
    when: 'the module has no words for its code',
    fail: (link: FakeConnection) => {
      link.error_message = () => ''
      link.options?.callback(7)
    },
    error: 'Verbindungsfehler 7',
  },
  {
    when: 'the server hangs up',
    fail: (link: FakeConnection) => link.callback_disconnect('full'),
    error: 'full',
  },
])('connect fails when $when', async ({ fail, error }) => {
  const client = newClient()
  const failed = expect(client.connect()).rejects.toThrow(error)
  await vi.advanceTimersByTimeAsync(0)
  fail(connections[0]!)
  await failed
  expect(client.status).toBe(0)
  await disconnect(client)
  expect(connections[0]).toMatchObject({ destroyed: true })
})

test('a disconnect while the address is looked up leaves no connection behind', async () => {
  const lookup = Promise.withResolvers<{ addr: string }[]>()
  const client = newClient({ resolver: { resolve: () => lookup.promise } }, 'server')
  const failed = expect(client.connect()).rejects.toThrow('changed my mind')
  await client.disconnect(' changed my mind ')
  await failed
  lookup.resolve([{ addr: 'server:1' }])
  await vi.advanceTimersByTimeAsync(0)
  expect({ connections, happened }).toEqual({ connections: [], happened: [] })
})

test('a server in reserve is tried when the first does not answer, unless people have given up', async () => {
  const resolver = { resolve: async () => [{ addr: 'first:1' }, { addr: 'reserve:2' }] }
  const client = newClient({ resolver }, 'server')
  const connecting = client.connect()
  await vi.advanceTimersByTimeAsync(5_000)
  expect(connections.map(({ options }) => options?.remote_host)).toEqual(['first', 'reserve'])
  connections[1]!.options!.callback(0)
  await connecting
  await vi.advanceTimersByTimeAsync(1_000)
  expect(connections.map(({ destroyed }) => destroyed)).toEqual([true, false])
  await disconnect(client)

  const failed = expect(client.connect()).rejects.toThrow()
  await vi.advanceTimersByTimeAsync(1_000)
  await disconnect(client)
  await failed
  await vi.advanceTimersByTimeAsync(5_000)
  expect(connections).toHaveLength(3)
})

test.each([
  {
    reply: { id: 519, msg: 'x', extra_msg: '23' },
    error: 'Server verlangt Identitäts-Sicherheitslevel 23',
    level: 23,
  },
  { reply: { id: 519, msg: 'x' }, error: 'Server konnte die Identität nicht validieren' },
  { reply: { id: 521, extra_msg: 'by UID' }, error: /diese Identität ist bereits verbunden/ },
  { reply: { id: 521, extra_msg: 'hwid' }, error: /Hardware-ID/ },
  { reply: { id: 3329, msg: 'banned', extra_msg: 'for 5 seconds' }, error: 'banned (for 5 seconds)' },
  { reply: { id: 1028 }, error: 'Das Server-Passwort fehlt oder ist falsch' },
  { reply: { id: 7 }, error: 'Serverfehler 7' },
])('the server refuses with $reply', async ({ reply, error, level }) => {
  const client = newClient()
  const connection = await reachServer(client)
  const joined = client.waitConnected().catch((reason) => reason)
  connection.callback_command('error', reply)
  const failure = await joined
  expect(failure.message).toMatch(error)
  expect(failure).toMatchObject({ id: reply.id, ...(level && { requiredSecurityLevel: level }) })
  await vi.advanceTimersByTimeAsync(1_000)
  expect(happened).toEqual(['disconnected undefined'])
})

test('a forum identity that the server never asks about is marked as refused', async () => {
  const client = newClient({ forumData: 'data', forumProof: 'proof' })
  const connection = await reachServer(client)
  const joined = client.waitConnected().catch((reason) => reason)
  connection.answer()
  await vi.advanceTimersByTimeAsync(8_000)
  expect(await joined).toMatchObject({
    key: 'forumRefusal.silence',
    forumHandshakeRejected: true,
  })
  await vi.advanceTimersByTimeAsync(1_000)
  expect(happened).toEqual(['disconnected undefined'])
})

test('a server of others gets no more of an account than what all may have', async () => {
  const client = newClient({ forumData: 'data', forumProof: 'proof', forumLoginKey: newLoginKey() })
  const connection = await reachServer(client)
  connection.answer()
  // It may come from a server of ours, where somebody wants to pass for her.
  connection.callback_command('handshakeidentityproof', { message: 'from elsewhere' })
  await vi.advanceTimersByTimeAsync(0)
  expect(connection.sent[1]).toEqual({
    name: 'handshakeindentityproof',
    row: { proof: 'proof', return_code: 'nc-2' },
  })
  await disconnect(client)
})

test('a handshake that failed at once is told to whoever waits later', async () => {
  const client = new NativeProtocolClient({ offset: 0 }, 'server:1', 'Ada', {}, 'no key')
  await reachServer(client)
  await vi.advanceTimersByTimeAsync(1_000)
  await expect(client.waitConnected()).rejects.toThrow(
    'Handshake fehlgeschlagen: TomCrypt-Schlüssel konnte nicht gelesen werden',
  )
})

test('a lost connection fails everything that waits, once, with its reason', async () => {
  const client = newClient()
  const connection = await reachServer(client)
  const waits = [client.waitConnected(), client.execCommand('whoami')]
  connection.callback_disconnect('server stopped')
  expect(happened).toEqual(['disconnected server stopped'])
  for (const wait of waits) await expect(wait).rejects.toThrow('server stopped')
  await vi.advanceTimersByTimeAsync(0)
  expect(happened).toHaveLength(1)

  // Without a new connection a command waits in vain; with one, the return codes go on.
  await disconnect(client)
  const unheard = expect(client.execCommand('whoami', {}, { timeoutMs: 100 })).rejects.toMatchObject({
    key: 'commandError.timeout',
  })
  await vi.advanceTimersByTimeAsync(100)
  await unheard
  expect(connection.sent).toHaveLength(2)
  const next = await reachServer(client)
  expect(next.sent[0]?.row.return_code).toBe('nc-4')
  await disconnect(client)
})

test('whoever gives up the wait for the server says why', async () => {
  const giveUp = new AbortController()
  const waits = expect(newClient().waitConnected(giveUp.signal)).rejects.toThrow('too late')
  giveUp.abort(new Error('too late'))
  await waits
})

async function disconnect(client: NativeProtocolClient) {
  const done = client.disconnect()
  await vi.advanceTimersByTimeAsync(1_000)
  await done
}
