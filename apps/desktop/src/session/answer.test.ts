import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestRegistry, type TestRegistry } from '../connections/testing.ts'
import { getOwnClientSnapshot } from '../server/own-client/own-client.ts'

let servers: VoiceServer[]
let registry: TestRegistry
let connections: TestRegistry['connections']
let ask: TestRegistry['ask']

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  servers = await Promise.all(['One', 'Two', 'Three'].map((name) => startVoiceServer({ name })))
  registry = openTestRegistry()
  connections = registry.connections
  ask = registry.ask
})

afterEach(async () => {
  await registry.close()
  await Promise.all(servers.map((server) => server.close()))
  vi.restoreAllMocks()
})

const labels = () => connections.listConnections().connections.map(({ label }) => label)

test('without a tab there is nothing to see, and nothing to do', async () => {
  expect([
    await ask('connection.getState'),
    await ask('connection.getTree'),
    await ask('connection.getServerInfo'),
  ]).toEqual(['disconnected', [], null])
  await expect(ask('connection.selectNode', 'server-root')).rejects.toThrow(
    'Nicht mit einem Server verbunden',
  )
  await expect(ask('connection.setAway', { away: true })).rejects.toThrow('Nicht mit einem Server verbunden')
})

test('a request is for the tab that the page shows, whichever is active by now', async () => {
  const one = await registry.enter(servers[0]!)
  await registry.enter(servers[1]!, { newTab: true })
  expect(await ask('connection.getServerInfo', undefined, one)).toMatchObject({ name: 'One' })
  await ask('connection.setAway', { away: true }, one)
  expect(connections.listConnections().connections).toMatchObject([{ away: true }, { away: false }])

  // Whoever clicks twice closes one tab.
  await Promise.all([1, 2].map(() => ask('connection.disconnect', undefined, one)))
  expect(await ask('connection.disconnect', undefined, one)).toBe('connected')
  expect(labels()).toEqual(['Two'])

  expect(await ask('connection.getServerInfo', undefined, one)).toBeNull()
  await expect(ask('connection.selectNode', 'server-root', one)).rejects.toThrow(
    'Die Verbindung dieses Fensters ist nicht mehr verfügbar',
  )
  await expect(ask('connection.setAway', { away: true }, one)).rejects.toThrow()
  // The next server takes nobody's place.
  const address = `127.0.0.1:${servers[2]!.port}`
  await ask('connection.connect', { address, nickname: 'Ada' }, one)
  expect(labels()).toEqual(['Two', 'Three'])
})

test('a request can name its tab by what people call it', async () => {
  const one = await registry.enter(servers[0]!)
  const two = await registry.enter(servers[1]!, { newTab: true })
  const nicknames = () => [one, two].map((id) => getOwnClientSnapshot(connections.trySession(id)!).nickname)
  await ask('connection.setOwnNickname', { nickname: 'Eve', connectionId: 'One' })
  await ask('connection.setOwnNickname', { nickname: 'Bob', connectionId: two }, one)
  expect([nicknames(), connections.getActiveConnectionId()]).toEqual([['Eve', 'Bob'], two])

  const kick = (connectionId: string) =>
    ask('connection.kickClient', { clientId: 1, reasonId: 5, connectionId })
  await expect(kick('Three')).rejects.toThrow('Verbindung nicht gefunden: Three')
  servers.push(await startVoiceServer({ name: 'One' }))
  await registry.enter(servers.at(-1)!)
  await expect(kick('One')).rejects.toThrow('Mehrere Verbindungen für „One“ — connectionId angeben')
})
