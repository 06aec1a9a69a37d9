import { once } from 'node:events'
import { type AddressInfo, createServer } from 'node:net'
import type { ConnectRequest } from '@brondal/shared/connect/records.ts'
import { type EventChannel, operationOf } from '@brondal/shared/messages/index.ts'
import type { EventOperation } from '@brondal/shared/messages/operation.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { securityLevelForKey } from '../protocol/identity/security-level.ts'
import { openTestSession } from '../session/test-session.ts'
import type { AskedConnect } from './connect.ts'
import { openTestRegistry, type TestRegistry } from './testing.ts'

let home: VoiceServer
let elsewhere: VoiceServer
let registry: TestRegistry
let connections: TestRegistry['connections']

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  // Whoever leaves a connection behind finds no room the next time.
  home = await startVoiceServer({ name: 'Home', maxClients: 1 })
  elsewhere = await startVoiceServer({ name: 'Elsewhere' })
  registry = openTestRegistry()
  connections = registry.connections
})

afterEach(async () => {
  await registry.close()
  await Promise.all([home.close(), elsewhere.close()])
  vi.restoreAllMocks()
})

/** It takes calls, and never says a word. */
async function startSilentServer() {
  const silent = createServer().listen(0, '127.0.0.1')
  await once(silent, 'listening')
  onTestFinished(() => void silent.close())
  const caller = once(silent, 'connection')
  return { silent: silent.address() as AddressInfo, caller }
}

const tabs = () => connections.listConnections().connections.map(({ label, state }) => `${label}: ${state}`)
const isOfTab = (event: EventChannel) => (operationOf(event) as EventOperation).tag !== null

test('two tabs are on two servers, and every event names the tab it comes from', async () => {
  const first = await registry.enter(home)
  const second = await registry.enter(elsewhere, { newTab: true })
  expect(tabs()).toEqual(['Home: connected', 'Elsewhere: connected'])

  const named = registry.events
    .filter(({ event }) => isOfTab(event))
    .map(({ payload }) => (payload as { connectionId?: string }).connectionId)
  expect(new Set(named)).toEqual(new Set([first, second]))
  const trees = registry.sent('connection.treeChanged')
  const treeOf = (id: string) => trees.findLast(({ connectionId }) => connectionId === id)!.tree
  expect([first, second].map((id) => treeOf(id)[0]!.name)).toEqual(['Home', 'Elsewhere'])

  registry.events.length = 0
  const { activeConnectionId } = await connections.setActive({ connectionId: first })
  expect(activeConnectionId).toBe(first)
  expect(registry.sent('connection.treeChanged')).toMatchObject([
    { connectionId: first, tree: [{ name: 'Home' }] },
  ])
  await connections.disconnect()
  expect([tabs(), connections.getActiveConnectionId()]).toEqual([['Elsewhere: connected'], second])
})

test('work for a tab stays with it through all its waits', async () => {
  const first = await registry.enter(home)
  await registry.enter(elsewhere, { newTab: true })
  const serverOf = (connectionId?: string) =>
    connections.runWithPinnedConnection(connectionId, async () => {
      await new Promise(setImmediate)
      return connections.active().model.serverInfo?.name
    })
  expect(await Promise.all([serverOf(first), serverOf()])).toEqual(['Home', 'Elsewhere'])
  // Its tab is gone for good, whatever else is open.
  await connections.disconnect({ connectionId: first })
  await expect(serverOf(first)).rejects.toThrow('Die Verbindung dieses Fensters ist nicht mehr verfügbar')
})

test('a server that has a tab gets no second one, whatever people call it', async () => {
  await connections.connect({ address: `localhost:${home.port}`, nickname: 'Ada' })
  const first = connections.getActiveConnectionId()
  await registry.enter(elsewhere, { newTab: true })
  const address = `ts3server://127.0.0.1?port=${home.port}`
  await connections.connect({ address, nickname: 'Ada', newTab: true })
  expect([tabs(), connections.getActiveConnectionId()]).toEqual([
    ['Home: connected', 'Elsewhere: connected'],
    first,
  ])
})

test('a key is used where people are: nobody leaves for it', async () => {
  await registry.enter(home)
  const { service } = connections.active()
  const clientId = service.ownClientId()
  const address = `127.0.0.1:${home.port}`
  await connections.connect({ address, nickname: 'Ada', privilegeKey: 'used' })
  expect(service.ownClientId()).toBe(clientId)
  const lines = registry.sent('connection.eventLogged').map(({ text }) => text)
  expect(lines).toContainEqual(expect.stringContaining('Privilege Key fehlgeschlagen'))
})

test('a server that never answers holds up its own tab only', async () => {
  const { silent, caller } = await startSilentServer()
  const stuck = expect(registry.enter(silent)).rejects.toThrow()
  const next = registry.enter(elsewhere)
  await Promise.all([registry.enter(home, { newTab: true }), registry.enter(home, { newTab: true })])
  expect(tabs()).toEqual(['Verbindung: connecting', 'Home: connected'])

  // Its tab goes with it, and who waited for that gets another one.
  const [socket] = await caller
  socket.destroy()
  await Promise.all([stuck, next])
  expect(tabs()).toEqual(['Home: connected', 'Elsewhere: connected'])
})

test.each([
  { where: 'in its tab', giveUp: () => connections.disconnect() },
  { where: 'in the connect window', giveUp: (window: AbortController) => window.abort() },
  { where: 'for a new tab', newTab: true, giveUp: (window: AbortController) => window.abort() },
])('whoever gives up a silent server $where stays where they are, and nobody has heard them', async (row) => {
  const first = await registry.enter(home)
  const { silent, caller } = await startSilentServer()
  const window = new AbortController()
  const asked: AskedConnect = {
    ...{ address: `127.0.0.1:${silent.port}`, nickname: 'Ada', newTab: row.newTab },
    givenUp: window.signal,
  }
  const connecting = connections.connect(asked)
  await caller
  expect(connections.getTransmitConnectionId()).toBeNull()
  await row.giveUp(window)
  expect(await connecting).toBe('disconnected')
  await soon(() => expect(tabs()).toEqual(['Home: connected']))
  expect(connections.getTransmitConnectionId()).toBe(first)
})

test('whoever asks for the server that they are on leaves it only to be somebody else there', async () => {
  const id = await registry.enter(elsewhere)
  const channel = () => {
    const { ownChannelId, channelMap } = connections.trySession(id)!.model
    return channelMap.get(ownChannelId!)?.name
  }
  const client = () => connections.trySession(id)!.service.requireConnectedClient()
  const first = client()
  const enter = (asked: Partial<ConnectRequest>) =>
    connections.connect({ address: `127.0.0.1:${elsewhere.port}`, nickname: 'Ada', ...asked })

  await enter({ defaultChannel: 'Kitchen table' })
  await soon(() => expect(channel()).toBe('Kitchen table'))
  await registry.enter(home, { newTab: true })
  await enter({})
  expect([connections.getActiveConnectionId(), channel(), client()]).toEqual([id, 'Kitchen table', first])
  await enter({ nickname: 'Zoë' })
  const { model, service } = connections.trySession(id)!
  await soon(() => expect(model.clientMap.get(service.ownClientId())?.nickname).toBe('Zoë'))
  expect([channel(), client()]).toEqual(['Kitchen table', first])
  await enter({ password: 'tea' })
  expect(client()).not.toBe(first)
})

test('a server password that people type once more stays out of the chat', async () => {
  await connections.connect({ address: `127.0.0.1:${elsewhere.port}`, nickname: 'Ada', password: 'tea' })
  const message = { channelId: 'server-root', text: 'tea' } as const
  await expect(registry.ask('chat.send', message)).rejects.toThrow('Passwort')
})

test('who people are by a bookmark counts there alone, and by the connect window from then on', async () => {
  const { identities } = registry
  const { id: own } = identities.getActive()
  const { id: secret } = await identities.createIdentity('Secret')
  await identities.setActive(own)
  const enter = (asked: Partial<AskedConnect>) =>
    connections.connect({
      address: `127.0.0.1:${elsewhere.port}`,
      nickname: 'Ada',
      identityId: secret,
      ...asked,
    })
  await enter({})
  expect(identities.getActive().id).toBe(own)
  await connections.disconnect()
  await enter({ givenUp: new AbortController().signal })
  expect(identities.getActive().id).toBe(secret)
  await expect(enter({ identityId: 'gone' })).rejects.toThrow('Identität nicht gefunden')
})

test('connects of a tab wait for each other, and the next one takes the place of the last', async () => {
  await Promise.all([registry.enter(home), registry.enter(elsewhere)])
  expect(tabs()).toEqual(['Elsewhere: connected'])
  await expect(
    connections.connect({ address: '127.0.0.1:1', nickname: 'Ada', newTab: true }),
  ).rejects.toThrow()
  expect(tabs()).toEqual(['Elsewhere: connected'])
})

test('a tab that closes during its connect leaves nothing behind', async () => {
  const connecting = connections.connect({ address: `127.0.0.1:${home.port}`, nickname: 'Ada' })
  await soon(() => expect(tabs().join()).toContain('connecting'))
  expect(await connections.disconnect()).toBe('disconnected')
  expect(await connecting).toBe('disconnected')
  expect(tabs()).toEqual([])
  const { length } = registry.events
  await registry.enter(home)
  const later = registry.events
    .slice(length)
    .map(({ payload }) => (payload as { connectionId?: string }).connectionId)
  expect(new Set(later)).toEqual(new Set([undefined, connections.getActiveConnectionId()]))
})

/** Makes the active identity too weak for any server, and answers its level. */
function weakenIdentity(): number {
  const identity = registry.identities.getActive()
  const levelAt = (offset: number) => securityLevelForKey(identity.privateKey, offset)
  const keyOffset = [0, 1, 2, 3, 4].find((offset) => levelAt(offset) < 8)!
  return Object.assign(identity, { keyOffset, securityLevel: levelAt(keyOffset) }).securityLevel
}

test('an identity is strengthened for a server that demands it', async () => {
  const before = weakenIdentity()
  await registry.enter(home)
  const { securityLevel } = registry.identities.getActive()
  expect([tabs(), securityLevel >= 8]).toEqual([['Home: connected'], true])
  const lines = registry.sent('connection.eventLogged').map(({ text }) => text)
  expect(lines).toEqual(
    expect.arrayContaining([
      `Server verlangt Identitäts-Sicherheitslevel 8 (aktuell ${before}) — verbessere Identität…`,
      `Identität auf Level ${securityLevel} verbessert — verbinde erneut`,
    ]),
  )
})

test('nobody waits while an identity is strengthened for a closed tab', async () => {
  weakenIdentity()
  const improve = vi
    .spyOn(registry.identities, 'improveSecurityLevel')
    .mockReturnValueOnce(new Promise(() => {}))
  const connecting = registry.enter(home)
  await soon(() => expect(improve).toHaveBeenCalled())
  await connections.disconnect()
  await Promise.all([connecting, registry.enter(home)])
  expect(tabs()).toEqual(['Home: connected'])
})

test('a lost tab that connects elsewhere starts anew at the end', async () => {
  const lost = await registry.enter(elsewhere)
  await registry.enter(home, { newTab: true })
  await connections.setActive({ connectionId: lost })
  await connections.setAway({ away: true })
  await elsewhere.close()
  await soon(() => expect(tabs()).toEqual(['Elsewhere: reconnecting', 'Home: connected']))
  elsewhere = await startVoiceServer({ name: 'Third' })
  expect(await registry.enter(elsewhere)).toBe(lost)
  expect([tabs(), connections.isAway()]).toEqual([['Home: connected', 'Third: connected'], false])
})

test('people leave with their message', async () => {
  expect(await connections.setQuitMessage('x'.repeat(300))).toHaveLength(255)
  await connections.setQuitMessage(' Good night ')
  const restarted = openTestRegistry(registry.settingsFolder)
  expect(restarted.connections.getQuitMessage()).toBe(' Good night ')

  const bob = openTestSession('Bob')
  await bob.connect(elsewhere.port)
  await registry.enter(elsewhere)
  await connections.disconnectAll()
  await soon(() => expect(bob.log.at(-1)).toMatch(/Ada.*\(Good night\)$/))
  await bob.service.disconnect()
})

test('shutting down takes no longer than the slowest server, and nobody connects any more', async () => {
  const ids = [await registry.enter(home), await registry.enter(elsewhere, { newTab: true })]
  for (const id of ids) {
    const client = connections.trySession(id)!.service.requireConnectedClient()
    // A server that no longer answers.
    vi.spyOn(client, 'disconnect').mockReturnValue(new Promise(() => {}))
  }
  const waiting = [home, elsewhere, elsewhere].map((server) => registry.enter(server))
  registry.events.length = 0
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const ended = connections.shutdown()
  // One after the other, they would take two seconds each.
  await vi.advanceTimersByTimeAsync(2_000)
  await ended
  vi.useRealTimers()
  await Promise.all(waiting)
  expect([tabs(), registry.events]).toEqual([[], []])
})
