import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestRegistry, type TestRegistry } from '../testing.ts'

let servers: VoiceServer[]
let registry: TestRegistry
let connections: TestRegistry['connections']
let requests: TestRegistry['requests']

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  servers = await Promise.all(['One', 'Two'].map((name) => startVoiceServer({ name })))
  registry = openTestRegistry()
  connections = registry.connections
  requests = registry.requests
})

afterEach(async () => {
  await registry.close()
  await Promise.all(servers.map((server) => server.close()))
  vi.restoreAllMocks()
})

test('without a tab there is nothing to see, and nothing to do', async () => {
  expect([
    requests['connection.getState'](),
    requests['connection.getTree'](),
    requests['connection.getServerInfo'](),
  ]).toEqual(['disconnected', [], null])
  expect(() => requests['connection.selectNode']('server-root')).toThrow('Nicht mit einem Server verbunden')
  await expect(requests['connection.setAway']({ away: true })).rejects.toThrow(
    'Nicht mit einem Server verbunden',
  )
})

test('a window that belongs to a tab asks that tab, through all its waits', async () => {
  const one = await registry.enter(servers[0]!)
  await registry.enter(servers[1]!, { newTab: true })
  connections.pinRenderer(7, one)
  const askAs = (windowId: number) =>
    connections.runWithPinnedConnection(connections.rendererPin(windowId), async () => {
      await new Promise(setImmediate)
      return (await requests['connection.getServerInfo']())?.name
    })
  expect(await Promise.all([askAs(7), askAs(8)])).toEqual(['One', 'Two'])

  // Its tab is gone for good, whatever else is open.
  await connections.disconnect({ connectionId: one })
  expect(await askAs(7)).toBeUndefined()
  const work = () => connections.runWithPinnedConnection(one, () => connections.active())
  expect(work).toThrow('Die Verbindung dieses Fensters ist nicht mehr verfügbar')
  connections.unpinRenderer(7)
  expect(await askAs(7)).toBe('Two')
})

test('a request can name its tab by what people call it', async () => {
  const one = await registry.enter(servers[0]!)
  const two = await registry.enter(servers[1]!, { newTab: true })
  const nicknames = () => [one, two].map((id) => connections.trySession(id)!.getOwnClientSnapshot().nickname)
  await requests['connection.setOwnNickname']({ nickname: 'Eve', connectionId: 'One' })
  await requests['connection.setOwnNickname']({ nickname: 'Bob', connectionId: two })
  expect([nicknames(), connections.getActiveConnectionId()]).toEqual([['Eve', 'Bob'], two])

  const kick = (connectionId: string) => () =>
    requests['connection.kickClient']({ clientId: 1, reasonId: 5, reason: '', connectionId })
  expect(kick('Three')).toThrow('Verbindung nicht gefunden: Three')
  servers.push(await startVoiceServer({ name: 'One' }))
  await registry.enter(servers[2]!)
  expect(kick('One')).toThrow('Mehrere Verbindungen für „One“ — connectionId angeben')
})
