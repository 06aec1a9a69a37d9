import { startVoiceServer } from '@brondal/voice-server/server.ts'
import { expect, test, vi } from 'vitest'
import { openTestRegistry } from '../connections/testing.ts'
import { noteOpenServers, takeOpenServers } from './open-servers.ts'

test('people go back to their servers and channels once, the shown one last', async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  const servers = [await startVoiceServer({ name: 'Home' }), await startVoiceServer({ name: 'Elsewhere' })]
  const registry = openTestRegistry()
  const { application, connections } = registry
  const home = await registry.enter(servers[0]!)
  await registry.enter(servers[1]!, { newTab: true })
  const kitchen = connections
    .trySession(home)!
    .model.channelMap.values()
    .find(({ name }) => name === 'Kitchen table')!
  await registry.ask('connection.joinChannel', { channelId: `ch-${kitchen.id}` }, home)
  await connections.setActive({ connectionId: home })

  await noteOpenServers(application)
  expect(await takeOpenServers(application)).toMatchObject([
    { label: 'Elsewhere', address: `127.0.0.1:${servers[1]!.port}`, nickname: 'Ada' },
    { label: 'Home', defaultChannel: `/${kitchen.id}` },
  ])
  expect(await takeOpenServers(application)).toEqual([])
  await registry.close()
  await Promise.all(servers.map((server) => server.close()))
})
