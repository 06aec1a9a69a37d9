import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '../../i18n/failure.ts'
import { clearRemoteState } from '../leaving/reset.ts'
import type { SessionModel } from '../model/model.ts'
import { createTestClient, createTestSession, type TestAnswer } from '../testing.ts'
import { refreshTree, startTreeRefresh } from './refresh.ts'

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** We are on a server with the channels 7, 8 and 9. */
function connectedSession(answer: TestAnswer) {
  const session = createTestSession()
  const { model, hear } = session
  const client = createTestClient({ id: 100, answer })
  Object.assign(model, { client, state: 'connected' })
  hear('channellist', { cid: '7' }, { cid: '8' }, { cid: '9' })
  hear('channellistfinished')
  const drawn = () => session.sent('connection.treeChanged').map((tree) => JSON.stringify(tree))
  return { session, model, hear, client, drawn, people: () => [...model.clientMap.keys()] }
}

const listed = (clid: string, cid: string) => ({
  clid,
  cid,
  client_nickname: `Client ${clid}`,
  client_type: '0',
})

test('the list brings people up to date, and finds those whose channel is unknown', async () => {
  const { session, model, hear, drawn, people } = connectedSession((line) => {
    if (line === 'clientinfo clid=3') return new Error('gone')
    if (line.startsWith('clientinfo')) return [{ cid: '9', client_country: 'SE' }]
    return [listed('1', '7'), listed('2', '0'), listed('3', '0'), { ...listed('4', '7'), client_type: '2' }]
  })
  const ada = { client_talk_power: '5', client_talk_request: '1', client_unique_identifier: 'ada=' }
  hear('notifycliententerview', { clid: '1', ctid: '8', ...ada }, { clid: '6', ctid: '8' })
  const known = model.clientMap.get(1)
  await refreshTree(session)
  expect(model.clientMap.get(1)).toEqual({ ...known, channelID: 7n })
  expect(model.clientMap.get(2)).toMatchObject({ channelID: 9n, country: 'SE' })
  expect(people()).toEqual([1, 6, 2, 3])
  expect([...model.unresolvedClientChannels]).toEqual([3])
  expect(drawn()).toHaveLength(2)
  expect(drawn().at(-1)).toContain('Client 2')
})

test('nobody comes back who has left while the list was on its way, or returns to where they were', async () => {
  const { session, model, hear } = connectedSession(async () => {
    hear('notifyclientleftview', { clid: '1' })
    hear('notifyclientmoved', { clid: '2', ctid: '9' })
    hear('notifycliententerview', { clid: '3', ctid: '7' })
    hear('notifyclientleftview', { clid: '3' })
    return [listed('1', '7'), listed('2', '7'), listed('3', '7')]
  })
  hear('notifycliententerview', { clid: '1', ctid: '7' }, { clid: '2', ctid: '7' })
  await refreshTree(session)
  expect([...model.clientMap.values()]).toMatchObject([{ id: 2, channelID: 9n }])
})

test('people whom only the list has shown go with it', async () => {
  const lists = [[listed('1', '7'), listed('2', '7')], [listed('2', '7')]]
  const { session, hear, people } = connectedSession(() => lists.shift() ?? [])
  hear('notifycliententerview', { clid: '3', ctid: '7' })
  await refreshTree(session)
  await refreshTree(session)
  expect(people()).toEqual([3, 2])
})

test('people of channels that nobody wants to see stay away, and count all the same', async () => {
  const listing = [listed('1', '7'), listed('2', '8'), listed('3', '9')]
  const bot = { ...listed('4', '9'), client_type: '4' }
  const { session, model, hear, people } = connectedSession((line) =>
    line.startsWith('clientlist') ? [...listing, bot] : [],
  )
  const serverInfo = { currentClients: 1, channelCount: 3 } as SessionModel['serverInfo']
  Object.assign(model, { serverInfo, ownChannelId: 7n })
  const seen = async () => {
    await refreshTree(session)
    return people()
  }
  await session.service.setSubscribeAllChannels(false)
  expect(await seen()).toEqual([1])
  expect(session.sent('connection.serverInfoChanged')).toMatchObject([{ currentClients: 3 }])
  hear('notifychannelsubscribed', { cid: '8' })
  expect(await seen()).toEqual([1, 2])
  await session.service.setSubscribeAllChannels(true)
  hear('notifychannelunsubscribed', { cid: '9' })
  expect(await seen()).toEqual([1, 2])
})

test('an answer that comes after the connection has changed is dropped', async () => {
  const { session, model, drawn, people } = connectedSession(async () => {
    model.client = createTestClient()
    return [listed('1', '7')]
  })
  await refreshTree(session)
  expect([people(), drawn().length]).toEqual([[], 1])
})

test('the list is read three seconds after the connect, then every twenty, until the connection ends', async () => {
  const { session, model, client } = connectedSession(() => new Failure('commandError.timeout'))
  const commands = () => client.lines.map((line) => line.split(' ')[0])
  startTreeRefresh(session)
  await vi.advanceTimersByTimeAsync(3_000)
  expect(commands()).toEqual(['clientlist'])
  expect(session.sent('connection.eventLogged')).toEqual([])
  await vi.advanceTimersByTimeAsync(37_000)
  // Whether the server is still there shows once it has been silent twice.
  expect(commands()).toEqual(['clientlist', 'clientlist', 'whoami', 'clientlist'])
  model.connection.abort()
  expect(vi.getTimerCount()).toBe(0)
})

test('a slow answer holds back the next reading, but not that of the next connection', async () => {
  const { session, client, model, hear } = connectedSession(() => new Promise(() => {}))
  startTreeRefresh(session)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(client.lines).toHaveLength(1)
  clearRemoteState(session)
  const next = createTestClient()
  model.client = next
  hear('channellistfinished')
  startTreeRefresh(session)
  await vi.advanceTimersByTimeAsync(3_000)
  expect(next.lines).toHaveLength(1)
})
