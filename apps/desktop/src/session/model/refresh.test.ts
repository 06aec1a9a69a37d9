/*
 * Runs the tree refresh together with the real client model and subscriptions against a client
 * whose answers each test supplies. The first tests look at how a list is merged into `clientMap`:
 * who is updated, who is left alone, who goes and who is merely counted. The last ones use fake
 * timers to follow the schedule, and swap `model.client` to show that work for one connection
 * neither writes into the next nor holds it back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { newClientEntry } from '../clients/entry.ts'
import type { ChannelEntry, SessionModel } from '../model.ts'
import { createTestClient, createTestCore, type TestAnswer } from '../testing.ts'
import { createClientModel } from './clients.ts'
import { createRefresh } from './refresh.ts'
import { createSubscriptions } from './subscriptions.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * Builds a session that passes every guard of the refresh: connected, with a client and with its
 * channels initialized. The collaborators under watch are mocks, while the parts assigned to
 * `service` are the real ones.
 */
function connectedSession(answer: TestAnswer) {
  const core = createTestCore({
    rebuildTree: vi.fn(),
    requestTreeRebuild() {},
    pushFailure: vi.fn(),
    pushEvent: vi.fn(),
    noteControlCommandTimeout: vi.fn(),
    serverOnlineSince: () => 'since today',
  })
  const refresh = createRefresh(core)
  Object.assign(core.service, createClientModel(core), createSubscriptions(core), refresh)
  const client = createTestClient({ answer })
  Object.assign(core.model, { client, state: 'connected', channelsInitialized: true })
  return { ...core, client, refresh }
}

const listed = (clid: string, cid: string) => ({
  clid,
  cid,
  client_nickname: `Client ${clid}`,
  client_type: '0',
})

test('the list brings people up to date, and finds those whose channel is unknown', async () => {
  const { service, model } = connectedSession((line) => {
    if (line === 'clientinfo clid=3') return new Error('gone')
    if (line.startsWith('clientinfo')) return [{ cid: '9', client_country: 'SE' }]
    return [listed('1', '7'), listed('2', '0'), listed('3', '0'), { ...listed('4', '7'), client_type: '2' }]
  })
  // Holds values that the list rows lack, to show that a listing moves the client from channel 3
  // to 7 without losing its uid or talk request.
  const known = { ...newClientEntry(1), channelID: 3n, talkPower: 5, talkRequest: true, uid: 'ada=' }
  model.clientMap.set(1, known)
  model.clientMap.set(8, newClientEntry(8))
  await service.refreshTree()
  expect(model.clientMap.get(1)).toEqual({ ...known, channelID: 7n })
  expect(model.clientMap.get(2)).toMatchObject({ channelID: 9n, country: 'SE' })
  // Client 8 is not listed but stays, since it was known before the list and is not among those
  // whom only the list has shown. Client 4 gets no entry because of its type.
  expect([...model.clientMap.keys()]).toEqual([1, 8, 2, 3])
  // Client 2 found channel 9 through its details. The query for 3 failed, so it remains here for
  // another try.
  expect([...model.unresolvedClientChannels]).toEqual([3])
  expect(service.rebuildTree).toHaveBeenCalledOnce()
})

test('nobody comes back who has left while the list was on its way, or returns to where they were', async () => {
  const { service, model } = connectedSession(async () => {
    // Both changes happen after the refresh has copied the map and before the answer arrives.
    // Client 1 is gone, and client 2 has a new entry object, so neither listed row is applied.
    service.removeClientEntry({ clid: '1' })
    model.clientMap.set(2, { ...newClientEntry(2), channelID: 9n })
    return [listed('1', '7'), listed('2', '7')]
  })
  for (const id of [1, 2]) model.clientMap.set(id, { ...newClientEntry(id), channelID: 7n })
  await service.refreshTree()
  expect([...model.clientMap.values()]).toMatchObject([{ id: 2, channelID: 9n }])
})

test('people whom only the list has shown go with it', async () => {
  // Each refresh takes one list off the front. Clients 1 and 2 are newcomers in the first, and 1
  // is missing from the second.
  const lists = [[listed('1', '7'), listed('2', '7')], [listed('2', '7')]]
  const { service, model } = connectedSession(() => lists.shift() ?? [])
  model.clientMap.set(3, newClientEntry(3))
  await service.refreshTree()
  await service.refreshTree()
  // Client 3 appears in neither list and still stays, because it did not come into the map through
  // a list.
  expect([...model.clientMap.keys()]).toEqual([3, 2])
})

test('people of channels that nobody wants to see stay away, and count all the same', async () => {
  const people = [listed('1', '7'), listed('2', '8'), listed('3', '9')]
  const bot = { ...listed('4', '9'), client_type: '4' }
  const { service, model, client, sent } = connectedSession((line) =>
    line.startsWith('clientlist') ? [...people, bot] : [],
  )
  const serverInfo = { currentClients: 1, channelCount: 3 } as SessionModel['serverInfo']
  Object.assign(model, { serverInfo, ownChannelId: 7n })
  for (const id of [7n, 8n, 9n]) model.channelMap.set(id, { id } as ChannelEntry)
  const seen = async () => {
    await service.refreshTree()
    return [...model.clientMap.keys()]
  }
  await service.setSubscribeAllChannels(false, client)
  expect(await seen()).toEqual([1])
  // Three of the four listed are counted though only one is in the map: the bot is left out, the
  // people in unseen channels are not.
  expect(sent('connection.serverInfoChanged')).toMatchObject([{ currentClients: 3 }])
  service.noteSubscription({ cid: '8' }, true)
  expect(await seen()).toEqual([1, 2])
  await service.setSubscribeAllChannels(true, client)
  // Taking channel 9 out after subscribing to all keeps client 3 away, while 2 stays in view
  // through channel 8.
  service.noteSubscription({ cid: '9' }, false)
  expect(await seen()).toEqual([1, 2])
})

test('an answer that comes after the connection has changed is dropped', async () => {
  const { service, model } = connectedSession(async () => {
    // Swaps the connection before the rows are returned, so the refresh finds another client than
    // the one it asked.
    model.client = createTestClient()
    return [listed('1', '7')]
  })
  await service.refreshTree()
  expect(model.clientMap.size).toBe(0)
  expect(service.rebuildTree).not.toHaveBeenCalled()
})

test('the list is read three seconds after the connect, then every twenty, until the connection ends', async () => {
  const { service, client, refresh } = connectedSession(() => new Error('Command timeout: clientlist'))
  service.startTreeRefresh()
  // The second start clears the timers of the first. Otherwise two first readings would fall due
  // after three seconds.
  service.startTreeRefresh()
  await vi.advanceTimersByTimeAsync(3_000)
  expect(client.lines).toHaveLength(1)
  expect(service.noteControlCommandTimeout).toHaveBeenCalledWith('clientlist')
  expect(service.pushFailure).toHaveBeenCalledOnce()
  // This reaches 40 seconds: one reading at 3, then those of the interval at 20 and 40, which
  // makes three lines.
  await vi.advanceTimersByTimeAsync(37_000)
  expect(client.lines).toHaveLength(3)
  refresh.reset?.()
  expect(vi.getTimerCount()).toBe(0)
})

test('a slow answer holds back the next reading, but not that of the next connection', async () => {
  // The answer never comes, so the reading at 3 seconds blocks those at 20, 40 and 60. The tick at
  // 80 finds another client and may ask.
  const { service, client, model } = connectedSession(() => new Promise(() => {}))
  service.startTreeRefresh()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(client.lines).toHaveLength(1)
  const next = createTestClient()
  model.client = next
  await vi.advanceTimersByTimeAsync(20_000)
  expect(next.lines).toHaveLength(1)
})
