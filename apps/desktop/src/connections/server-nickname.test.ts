import { type CommunityServer, startCommunityServer } from '@brondal/community-server/server.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ServerAddressResolver } from '../protocol/address/resolver.ts'
import { manageNicknames } from '../server-nicknames/account-nicknames.ts'
import { openTestRegistry, type TestRegistry } from './testing.ts'

const ada = { username: 'Ada', password: 'a long secret' }
let community: CommunityServer
let server: VoiceServer
let registry: TestRegistry

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  // The test knows its hosts.
  vi.spyOn(ServerAddressResolver.prototype, 'resolve').mockResolvedValue([])
  community = await startCommunityServer({ accounts: [ada] })
  vi.stubEnv('BRONDAL_COMMUNITY_URL', community.url)
  server = await startVoiceServer({ name: 'Home' })
  registry = openTestRegistry()
  await registry.forum.login(ada)
})

afterEach(async () => {
  await registry.close()
  await Promise.all([server.close(), community.close()])
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
})

const connect = (address: string, newTab = false) =>
  registry.connections.connect({ address, nickname: 'Ada', newTab })
const tabs = () =>
  registry.connections.listConnections().connections.map(({ label, address }) => [label, address])

test('people type what a server is called, and get no second tab for it', async () => {
  await expect(connect('adas-place')).rejects.toThrow('Server-Nickname „adas-place“ nicht gefunden')
  // It could have been a host in the house.
  const log = registry.sent('connection.eventLogged').map(({ text }) => text)
  expect(log).toContain('Versuche den Hostnamen adas-place aufzulösen')

  // Somebody else gives it that name, and this application hears of it only when it asks again.
  const elsewhere = openTestRegistry()
  await elsewhere.forum.login(ada)
  const target = {
    nickname: 'adas-place',
    host: 'localhost',
    port: server.port,
    targetType: 'domain',
  } as const
  expect((await elsewhere.ask('serverNicknames.create', target)).items).toMatchObject([target])
  await elsewhere.close()

  await connect('Adas-Place')
  expect(tabs()).toEqual([['Home', 'Adas-Place']])
  await expect(connect('bertas-place')).rejects.toThrow('nicht gefunden')
  expect(registry.connections.trySession()?.model.state).toBe('connected')
  await connect(' adas-place ', true)
  expect(tabs()).toEqual([['Home', 'Adas-Place']])
})

test('a slip of the finger, or a community that is away, costs nobody the server that they are on', async () => {
  await connect(`127.0.0.1:${server.port}`)
  await expect(connect('voice.typo.invalid')).rejects.toThrow('voice.typo.invalid')
  await expect(connect(`127.0.0.1:${server.port + 1}`)).rejects.toThrow(`127.0.0.1:${server.port + 1}`)
  // Something answers there, but nobody can talk with it.
  await expect(connect(community.url.replace('http://', ''))).rejects.toThrow('kein Voice-Server')
  await community.close()
  await expect(connect('bertas-place')).rejects.toThrow('nicht erreichbar')
  expect(registry.connections.trySession()?.model.state).toBe('connected')
})

test('who is on a server that moves is there again without a click', async () => {
  const target = { nickname: 'adas-place', host: '127.0.0.1', targetType: 'ip' } as const
  const { items } = await registry.ask('serverNicknames.create', { ...target, port: server.port })
  await connect('adas-place')
  await server.close()
  await soon(() => expect(registry.connections.trySession()?.model.state).toBe('reconnecting'))
  server = await startVoiceServer({ name: 'Moved' })
  // Somebody else tells the community, so that nothing here knows before it asks.
  await manageNicknames(registry.forum.getAuthToken(), 'update', { ...items[0]!, port: server.port })
  // Its attempt comes at once.
  await registry.connections.handleSystemResume()
  await soon(() => expect(tabs()).toEqual([['Moved', 'adas-place']]))
})
