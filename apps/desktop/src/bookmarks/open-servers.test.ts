/*
 * Takes open servers through a whole round, from noting them before the end of the program to
 * taking them back, against real voice servers on this machine. It also covers the password that a
 * new bookmark borrows from an open connection. Each test has its own registry and closes it
 * before its servers.
 */
import { startVoiceServer } from '@brondal/voice-server/server.ts'
import { expect, test, vi } from 'vitest'
import { openTestRegistry } from '../connections/testing.ts'
import { noteOpenServers, takeOpenServers } from './open-servers.ts'

test('people go back to their servers and channels once, the shown one last', async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  // Two servers, so that the order of the notes can be told apart.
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
  // Home was entered first but is shown now. Noting moves the shown one to the end, so the
  // expected order is Elsewhere, then Home.
  await connections.setActive({ connectionId: home })

  // The microphone is still live on the other server at this point, which makes the check after
  // noting meaningful.
  expect(connections.isMicActiveElsewhere()).toBe(true)
  await noteOpenServers(application)
  // Nobody at home has heard them.
  expect(connections.isMicActiveElsewhere()).toBe(false)
  // Home comes back with the channel that was joined above, not with the one it was first
  // connected to.
  expect(await takeOpenServers(application)).toMatchObject([
    { label: 'Elsewhere', address: `127.0.0.1:${servers[1]!.port}`, nickname: 'Ada' },
    {
      label: 'Home',
      defaultChannel: `/${kitchen.id}`,
      serverId: connections.trySession(home)!.model.serverInfo!.uniqueId,
    },
  ])
  // Taking the notes empties the file, so a second start does not reconnect again.
  expect(await takeOpenServers(application)).toEqual([])
  await registry.close()
  await Promise.all(servers.map((server) => server.close()))
})

test('a secret store that people have yet to open holds nobody up, and no password is noted in the clear', async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  const server = await startVoiceServer()
  const { application, connections, close } = openTestRegistry()
  await connections.connect({ address: `127.0.0.1:${server.port}`, nickname: 'Ada', password: 'tea' })

  // This promise never settles, so any plain await of the store would hang the test. Noting races
  // it against undefined and goes on without a store.
  const waiting = { ...application, secretStore: new Promise<never>(() => {}) }
  await noteOpenServers(waiting)
  // Taking does not wait either: no noted server has a password, so the store is not needed.
  const [noted] = await takeOpenServers(waiting)
  expect(noted).toMatchObject({ nickname: 'Ada' })
  expect(noted).not.toHaveProperty('password')
  await close()
  await server.close()
})

test('a new bookmark has the password with which people are on its server, unless it names one', async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  const server = await startVoiceServer({ password: 'tea' })
  const { connections, ask, close } = openTestRegistry()
  const address = `127.0.0.1:${server.port}`
  await connections.connect({ address, nickname: 'Ada', password: 'tea' })

  // No password is named and the host is one that people are on, so 'tea' is filled in.
  await ask('bookmarks.save', { label: 'Here', address })
  // A field that is present but undefined counts as named, and the bookmark stays without a
  // password.
  await ask('bookmarks.save', { label: 'Without', address, password: undefined })
  // No open connection has this host, so there is nothing to borrow.
  const kept = await ask('bookmarks.save', { label: 'Elsewhere', address: 'voice.example' })
  const passwords = Object.fromEntries(kept.map(({ label, password }) => [label, password]))
  expect(passwords).toMatchObject({ Here: 'tea', Without: undefined, Elsewhere: undefined })
  await close()
  await server.close()
})
