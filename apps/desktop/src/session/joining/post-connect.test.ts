import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clearRemoteState } from '../leaving/reset.ts'
import { createTestClient, createTestSession } from '../testing.ts'
import { finalizeConnectedSession } from './post-connect.ts'
import { enterWantedChannel, noteWhetherSettled } from './wanted-channel.ts'

beforeEach(() => {
  vi.useFakeTimers()
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
})
afterEach(() => {
  expect(vi.getTimerCount()).toBe(0)
  vi.useRealTimers()
  vi.restoreAllMocks()
})

function newlyConnected({ announcesChannels = true } = {}) {
  const session = createTestSession()
  const { model, service, hear, sent } = session
  const client = createTestClient({
    channelId: 7n,
    answer(line) {
      if (line === 'channelsubscribeall' && announcesChannels)
        hear('notifychannelsubscribed', { cid: '7' }, { cid: '0' })
      return []
    },
  })
  Object.assign(model, { client, state: 'connected', ownChannelId: 7n })
  service.onConnected(() => void client.lines.push('connected'))
  let newcomers = 10
  const somebodyEnters = () =>
    hear('notifycliententerview', { clid: `${newcomers++}`, ctid: '7', cfid: '0', reasonid: '0' })
  return { session, model, client, sent, somebodyEnters }
}

const commands = (lines: string[]) => lines.map((line) => line.split(' ')[0])

test('a new connection uses its key, sees who is there, and only then lets sounds out', async () => {
  const { session, client, model, sent, somebodyEnters } = newlyConnected()
  const finalized = finalizeConnectedSession(session, client, ' key ')
  // People keep entering the view for a while.
  for (let entered = 0; entered < 4; entered++) {
    await vi.advanceTimersByTimeAsync(700)
    somebodyEnters()
  }
  await vi.advanceTimersByTimeAsync(799)
  expect(client.lines).toEqual(['tokenuse token=key', 'channelsubscribeall'])
  await vi.advanceTimersByTimeAsync(1)
  await finalized
  expect(commands(client.lines).slice(2)).toEqual(['clientupdate', 'connected', 'servergetvariables'])
  expect(model.ownChannelId).toBe(7n)
  expect(sent('connection.soundTriggered')).toEqual([])
  somebodyEnters()
  expect(sent('connection.soundTriggered')).toEqual([{ key: 'user.joined.connect' }])
})

test('a server that announces no channel is asked once more', async () => {
  const { session, client } = newlyConnected({ announcesChannels: false })
  const finalized = finalizeConnectedSession(session, client)
  await vi.advanceTimersByTimeAsync(1_600)
  await finalized
  expect(commands(client.lines).slice(0, 3)).toEqual([
    'channelsubscribeall',
    'channelsubscribeall',
    'clientupdate',
  ])
})

test.each([
  { wanted: '/Halle/Raum', moves: ['clientmove clid=1 cid=9'], says: ['Du bist nicht in „Raum“: zu'] },
  { wanted: '/9', moves: ['clientmove clid=1 cid=9'], says: ['Du bist nicht in „Raum“: zu'] },
  { wanted: 'Raum', moves: [], says: ['Du bist nicht in „Raum“: Ziel-Channel nicht gefunden'] },
  { wanted: '/14', moves: [], says: ['Du bist nicht in „Küche“: Ziel-Channel nicht gefunden'] },
  { wanted: 'Halle', moves: [], says: [] },
])('whoever wanted to be in $wanted and is elsewhere reads why', async ({ wanted, moves, says }) => {
  const log: string[] = []
  const session = createTestSession([{ lineLogged: (_, { text }) => log.push(text) }])
  const refuse = (line: string) => (line.startsWith('clientmove') ? new Error('zu') : [])
  const client = createTestClient({ channelId: 7n, answer: refuse })
  Object.assign(session.model, {
    ...{ client, state: 'connected', ownChannelId: 7n },
    lastConnectParams: {
      request: { address: 'voice', nickname: 'Ada', defaultChannel: wanted },
      channelName: wanted === '/14' ? 'Küche' : undefined,
    },
  })
  session.hear('notifychannelcreated', { cid: '7', cpid: '0', channel_name: 'Halle' })
  session.hear('notifychannelcreated', { cid: '9', cpid: '7', channel_name: 'Raum' })
  noteWhetherSettled(session)
  expect(session.model.isUnsettled).toBe(says.length > 0)
  await enterWantedChannel(session, client)
  expect(client.lines).toEqual(moves)
  expect(log).toEqual(says.map((reason) => expect.stringContaining(reason)))
  expect(session.sent('voice.warned')).toEqual(log.map((text) => ({ text })))
  expect(session.model.isUnsettled).toBe(false)
})

test('a connection that ends in the middle is not worked on any more', async () => {
  const { session, client, model, sent, somebodyEnters } = newlyConnected()
  const finalized = finalizeConnectedSession(session, client)
  await vi.advanceTimersByTimeAsync(100)
  clearRemoteState(session)
  // The next one has sounds of its own to wait for.
  Object.assign(model, { client: createTestClient(), ownChannelId: 7n })
  await finalized
  expect(client.lines).toEqual(['channelsubscribeall'])
  somebodyEnters()
  expect(sent('connection.soundTriggered')).toEqual([])
})
