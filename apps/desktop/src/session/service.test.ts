import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ViewReasonId } from '../protocol/values.ts'
import { isReconnectInProgress } from './leaving/reconnect.ts'
import { openTestSession, type TestSession } from './test-session.ts'

let server: VoiceServer
let sessions: TestSession[]

// The clock runs on by itself. Where a wait is long, a test puts it forward.
beforeEach(async () => {
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
    shouldAdvanceTime: true,
  })
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  sessions = []
  server = await startVoiceServer({ name: 'Home' })
})

afterEach(async () => {
  await Promise.all(sessions.map(({ service }) => service.disconnect()))
  await server.close()
  // A protocol client destroys its connection half a second after it said goodbye.
  await vi.advanceTimersByTimeAsync(500)
  expect({ timers: vi.getTimerCount(), sockets: openSockets() }).toEqual({ timers: 0, sockets: [] })
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const openSockets = () => process.getActiveResourcesInfo().filter((name) => /TCPSocket|TLS/.test(name))

function openSession(nickname: string): TestSession {
  const session = openTestSession(nickname)
  sessions.push(session)
  return session
}

async function connected(nickname: string): Promise<TestSession> {
  const session = openSession(nickname)
  await session.connect(server.port)
  return session
}

const hasState = (session: TestSession, state: string) =>
  soon(() => expect(session.session.model.state).toBe(state))
const states = (session: TestSession) => [...new Set(session.sent('connection.stateChanged'))]

test('two people see each other come and go', async () => {
  const ada = await connected('Ada')
  expect(states(ada)).toEqual(['connecting', 'connected'])
  expect(ada.log).toContain('Verbunden zu Server: "Home"')
  const bob = await connected('Bob')
  await soon(() => expect(ada.names()).toEqual(expect.arrayContaining(['Home', 'Ada', 'Bob'])))
  await soon(() => expect(bob.names()).toContain('Ada'))

  expect(await bob.service.disconnect('good night')).toBe('disconnected')
  await soon(() => expect(ada.names()).not.toContain('Bob'))
  expect(ada.log.at(-1)).toMatch(/Bob.* hat den Server verlassen \(good night\)$/)
  expect(bob.sent('connection.treeChanged').at(-1)).toEqual([])
  expect(bob.sent('connection.soundTriggered')).toEqual([{ key: 'connection.disconnected' }])
})

test.each([
  { what: 'kicked', reason: ViewReasonId.ServerKick, sound: 'server.kicked', title: 'Vom Server gekickt' },
  { what: 'banned', reason: ViewReasonId.Ban, sound: 'connection.banned', title: 'Vom Server gebannt' },
])('who is $what stays out', async ({ reason, sound, title }) => {
  const ada = await connected('Ada')
  server.scene.removeClient(ada.service.ownClientId(), reason)
  await hasState(ada, 'disconnected')
  expect(ada.sent('connection.soundTriggered')).toEqual([{ key: sound }])
  expect(ada.sent('connection.disconnected')).toMatchObject([
    { title, reconnecting: false, serverName: 'Home' },
  ])
  await vi.advanceTimersByTimeAsync(60_000)
  expect(states(ada)).toEqual(['connecting', 'connected', 'disconnected'])
})

test('a server that goes and comes back finds everybody where they were', async () => {
  const [lounge] = server.scene.addChannels([{ name: 'Lounge' }])
  const ada = await connected('Ada')
  server.scene.moveClient(ada.service.ownClientId(), lounge!)
  await soon(() => expect(ada.names().indexOf('Ada')).toBeGreaterThan(ada.names().indexOf('Lounge')))
  const { port } = server
  await server.close()
  await hasState(ada, 'reconnecting')
  const lostAt = Date.now()
  expect(ada.sent('connection.disconnected')).toMatchObject([
    { title: 'Server geschlossen', reconnecting: true },
  ])
  await vi.advanceTimersByTimeAsync(5_000)
  await soon(() => expect(ada.log.at(-1)).toBe('Wiederverbindung in 8 Sekunden.'))

  server = await startVoiceServer({ name: 'Home', port })
  server.scene.addChannels([{ name: 'Lounge' }])
  await vi.advanceTimersByTimeAsync(7_000)
  await hasState(ada, 'connected')
  expect(Date.now() - lostAt).toBeGreaterThanOrEqual(12_500)
  expect(ada.names().indexOf('Ada')).toBeGreaterThan(ada.names().indexOf('Lounge'))
})

test('a connection that breaks comes back by itself', async () => {
  const ada = openSession('Ada')
  await ada.connect(server.port, { privilegeKey: server.privilegeKey })
  const isComplete = () => soon(() => expect(ada.log.at(-1)).toBe('Alle Channels abonniert'))
  await isComplete()
  server.scene.dropLink(ada.service.ownClientId())
  await hasState(ada, 'reconnecting')
  await vi.advanceTimersByTimeAsync(5_000)
  await isComplete()
  // The key works only once.
  expect(ada.log.join()).not.toContain('Privilege Key')
})

test('a server that announces people without end is left for good', async () => {
  const ada = await connected('Ada')
  const crowd = Array.from({ length: 25_000 }, (_, index) => ({
    clid: index + 100,
    ctid: 1,
    client_nickname: `Nobody ${index}`,
    client_unique_identifier: `${index}=`,
  }))
  server.scene.notify('notifycliententerview', crowd)
  await hasState(ada, 'error')
  expect(ada.log.at(-1)).toMatch(/^Verbindung getrennt: Der Server hat mehr gemeldet/)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(ada.session.model.state).toBe('error')
})

test('who connects elsewhere meanwhile is not taken back', async () => {
  const elsewhere = await startVoiceServer({ name: 'Elsewhere' })
  const ada = await connected('Ada')
  server.scene.dropLink(ada.service.ownClientId())
  await hasState(ada, 'reconnecting')
  await vi.advanceTimersByTimeAsync(4_900)
  await soon(() => expect(isReconnectInProgress(ada.session)).toBe(true))
  await ada.connect(elsewhere.port)
  expect(ada.sent('connection.serverInfoChanged').at(-1)).toMatchObject({ name: 'Elsewhere' })
  await vi.advanceTimersByTimeAsync(30_000)
  expect(ada.names()).toContain('Elsewhere')
  await ada.service.disconnect()
  await elsewhere.close()
})

test('whoever disconnects during a connect hears no more of it', async () => {
  const ada = openSession('Ada')
  const connecting = expect(ada.connect(server.port)).rejects.toThrow('Verbindung getrennt')
  await new Promise(setImmediate)
  expect(ada.session.model.state).toBe('connecting')
  await ada.service.disconnect()
  await connecting
  expect(ada.session.model.state).toBe('disconnected')
  expect(ada.log.join()).not.toContain('fehlgeschlagen')
})

test('a server that refuses somebody says why, and may let them in the next time', async () => {
  const guarded = await startVoiceServer({ password: 'secret' })
  const ada = openSession('Ada')
  await expect(ada.connect(guarded.port, { password: 'wrong' })).rejects.toThrow(/Passwort/)
  expect(ada.log.at(-1)).toMatch(/^Verbindung fehlgeschlagen: .*Passwort/)
  expect(await ada.connect(guarded.port, { password: 'secret' })).toBe('connected')
  expect(states(ada)).toEqual(['connecting', 'error', 'connected'])
  // The log names the server that people ask for, and not the one that they have left for it.
  await expect(ada.connect(1)).rejects.toThrow(/läuft kein Server/)
  expect(ada.service.getConnectAddress()).toBe('127.0.0.1:1')
  await guarded.close()
})

test('a connect that cannot begin leaves no connection behind that only seems to live', async () => {
  const ada = await connected('Ada')
  const { keyOffset: _lost, ...oldIdentity } = ada.identity
  const request = { address: 'localhost', nickname: 'Ada' }
  await expect(ada.service.connect(request, oldIdentity)).rejects.toThrow(/alten Speicherformat/)
  expect(ada.session.model.state).toBe('disconnected')
})

test('the secrets of a connect URL stay within', async () => {
  const ada = openSession('Ada')
  const address = `ts3server://127.0.0.1?port=${server.port}&password=hidden&token=hidden`
  await ada.connect(server.port, { address })
  await ada.service.disconnect()
  const printed = [console.info, console.warn, console.error].flatMap((print) => vi.mocked(print).mock.calls)
  expect(JSON.stringify([ada.broadcasts, ada.log, printed])).not.toContain('hidden')
  expect(ada.service.getConnectAddress()).toBe(`127.0.0.1:${server.port}`)
})
