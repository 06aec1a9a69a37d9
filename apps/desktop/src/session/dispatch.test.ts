/*
 * Feeds server commands through the real receiving code and the dispatcher, and checks what
 * becomes of the channel and client model. openSession builds that model with its real parts,
 * while calls to any other service operation are only recorded. A test sends rows with tell, then
 * reads the model or asks argsOf which operations were called and with what. The own client has
 * the id 1 throughout, and ada is the full enter row that most client tests start from.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NativeProtocolClient } from '../protocol/client.ts'
import { createClientEvents } from '../protocol/client-events.ts'
import { createProofRequest } from '../protocol/handshake.ts'
import { createPendingCommands } from '../protocol/pending-commands.ts'
import { receiveCommand } from '../protocol/received-commands.ts'
import type { NotifyRow } from '../protocol/rows.ts'
import { createTurns } from '../protocol/turns.ts'
import { createClientEventHandlers } from './client-events.ts'
import { newClientEntry } from './clients/entry.ts'
import { createClientProperties } from './clients/properties.ts'
import { createClientTypes } from './clients/types.ts'
import { createDispatch } from './dispatch.ts'
import type { SessionFollower } from './followers.ts'
import { createChannelModel } from './model/channels.ts'
import { createClientModel } from './model/clients.ts'
import { createServerProperties } from './model/server-properties.ts'
import type { TeamSpeakConnectionService } from './operations.ts'
import type { Session } from './session.ts'
import { createTestClient, createTestCore } from './testing.ts'

// Timers that the session parts start must not run on in real time after a test.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** The model and its notifications are real; what the other subjects were asked for is noted in `asked`. */
function openSession(...followers: SessionFollower[]) {
  const core = createTestCore({}, followers)
  const asked: { operation: string; args: unknown[] }[] = []
  // The proxy has to be in place before the parts are created, because they take service out of
  // the core at that moment.
  core.service = new Proxy<Record<string, unknown>>(
    { ownClientId: () => 1 },
    {
      // An operation that exists on the target wins; any other name yields a recorder that returns
      // undefined. Assigning to the service writes to the target, so each part added below
      // replaces the recorders of its own operations.
      get: (known, operation: string) =>
        known[operation] ?? ((...args: unknown[]) => void asked.push({ operation, args })),
    },
  ) as TeamSpeakConnectionService
  // All the create calls run before the first result is assigned, so the parts can reach each
  // other only when they are called, not while they are being created.
  Object.assign(
    core.service,
    ...[createChannelModel, createClientModel, createClientTypes, createClientProperties].map((create) =>
      create(core),
    ),
    ...[createServerProperties, createDispatch, createClientEventHandlers].map((create) => create(core)),
  )

  /** A protocol client that reads commands like a connected one. */
  function connect() {
    const client: NativeProtocolClient = createTestClient({ id: 1 })
    const logger = core.service.protocolLogger(() => client)
    const events = createClientEvents(logger)
    Object.assign(client, { on: events.on })
    // Each connect makes its client the current one, so calling it again turns the earlier tell
    // into that of a replaced connection.
    core.model.client = client
    core.service.listenTo(client)
    // The logger is the way into the dispatcher, which takes its commands from debug entries with
    // the message "received command".
    const receiving = {
      logger,
      events,
      pending: createPendingCommands(),
      proofRequest: createProofRequest(),
      own: { clientID: 1, channelID: 0n },
      mayComplain: () => true,
      greeted() {},
      accepted() {},
      refused() {},
    }
    return (command: string, ...rows: NotifyRow[]) =>
      createTurns().add(receiveCommand(receiving, command, rows))
  }

  const argsOf = (operation: string) =>
    asked.filter((call) => call.operation === operation).map(({ args }) => args)
  return { ...core, tell: connect(), connect, argsOf }
}

const ada = {
  clid: '5',
  cfid: '0',
  ctid: '7',
  client_nickname: 'Ada',
  client_unique_identifier: 'ada=',
  client_type: '0',
  client_servergroups: '6,8',
  client_talk_request: '1',
  client_talk_request_msg: 'please',
  client_country: ' SE ',
}

test('a client is followed from its entry to its leave', () => {
  const { tell, model, argsOf } = openSession()
  tell('notifycliententerview', ada)
  // What only the full row tells outlives the enter event.
  expect(model.clientMap.get(5)).toMatchObject({
    nickname: 'Ada',
    channelID: 7n,
    uid: 'ada=',
    serverGroups: ['6', '8'],
    country: 'SE',
    talkRequest: true,
    talkRequestMessage: 'please',
  })
  // This row is partial. The icon id -1 is stored as its unsigned 32-bit value, 4294967295, the
  // empty unique identifier does not erase the known one, and the talk request stays because the
  // row does not mention it.
  tell('notifyclientupdated', {
    clid: '5',
    client_away: '1',
    client_icon_id: '-1',
    client_unique_identifier: '',
  })
  expect(model.clientMap.get(5)).toMatchObject({
    away: true,
    iconId: 4294967295,
    uid: 'ada=',
    talkRequest: true,
  })

  tell('notifycliententerview', ada)
  // The row does not say where the client came from, so channelFrom 7 has to be read from the
  // model before the move is applied.
  tell('notifyclientmoved', { clid: '5', ctid: '8', reasonid: '1', invokername: 'Bob' })
  expect(model.clientMap.get(5)).toMatchObject({ channelID: 8n })
  expect(argsOf('playClientMovedSounds')).toMatchObject([
    [{ clientId: 5, channelFrom: 7n, channelTo: 8n, isSelf: false, invokerName: 'Bob' }],
  ])
  tell('notifycliententerview', ada)
  // The first enter finds no entry. The second names channel 7, where Ada already is. By the third
  // she has moved to 8, so a row with channel 7 counts as a real entry again.
  expect(argsOf('handleClientEnterView').map(([, isAlreadyThere]) => isAlreadyThere)).toEqual([
    false,
    true,
    false,
  ])

  tell('notifyclientleftview', { clid: '5', cfid: '8', ctid: '0', reasonid: '8' })
  // Both maps have to lose the client, or its properties would stay behind and grow with every
  // visitor.
  expect([model.clientMap.size, model.clientProperties.size]).toEqual([0, 0])
  expect(argsOf('forgetClientLamps')).toEqual([[5]])
})

test('whoever gets the id of somebody who left unseen inherits nothing', () => {
  const { tell, model } = openSession()
  tell('notifycliententerview', { ...ada, client_description: 'Host', client_away: '1' })
  // The same id 5 arrives with another unique identifier and no leave in between, which is how a
  // reused id shows itself.
  tell('notifycliententerview', {
    clid: '5',
    ctid: '8',
    client_nickname: 'Bob',
    client_unique_identifier: 'bob=',
  })
  // Comparing with a fresh entry shows that away, the server groups and the talk request of Ada
  // are gone, not just overwritten where Bob's row has a value.
  expect(model.clientMap.get(5)).toEqual({
    ...newClientEntry(5),
    nickname: 'Bob',
    uid: 'bob=',
    channelID: 8n,
  })
  expect(model.clientProperties.get(5)).not.toHaveProperty('client_description')
})

test('whoever follows a command finds the session as it is afterwards, even when another one fails', () => {
  const heard: unknown[] = []
  const whereAdaIs = ({ model }: Session) => void heard.push(model.clientMap.get(5)?.channelID)
  const fails = () => {
    throw new Error('A fault of its own.')
  }
  const { tell } = openSession(
    { commands: { notifyclientmoved: fails } },
    { commands: { notifyclientmoved: whereAdaIs, notifyclientleftview: whereAdaIs } },
  )
  // Keeps the expected error out of the test output and lets it be counted.
  const logged = vi.spyOn(console, 'error').mockReturnValue()
  tell('notifycliententerview', ada)
  tell('notifyclientmoved', { clid: '5', ctid: '8' })
  tell('notifyclientleftview', { clid: '5' })
  // The move is heard with the new channel 8, and the leave with undefined because the entry is
  // removed by then. The follower that throws comes first in the list and still does not keep the
  // second from hearing the move.
  expect(heard).toEqual([8n, undefined])
  expect(logged).toHaveBeenCalledOnce()
  logged.mockRestore()
})

test('the own client keeps its own away state, and its moves move the session', () => {
  const { tell, model, argsOf } = openSession()
  model.away = true
  model.awayMessage = 'Tea'
  tell('notifycliententerview', { ...ada, clid: '1' }, { ...ada, clid: '5' })
  // The server says that the own client is not away, but the session's own away state and message
  // have to win.
  tell('notifyclientupdated', { clid: '1', client_away: '0', client_away_message: '' })
  expect(model.clientMap.get(1)).toMatchObject({ away: true, awayMessage: 'Tea' })
  tell('notifyclientmoved', { clid: '1', ctid: '9', reasonid: '0' })
  expect(model.ownChannelId).toBe(9n)
  expect(argsOf('clearRemoteTalkingOutsideOwnChannel')).toHaveLength(1)
  tell('notifyclientmoved', { clid: '5', ctid: '9', reasonid: '0' })
  tell('notifyclientmoved', { clid: '5', ctid: '3', reasonid: '0' })
  // Client 5 moves into channel 9, where the session is, and then out to 3; the two moves together
  // may clear its talking mark only once.
  expect(argsOf('clearRemoteTalkingVisual')).toEqual([[5]])
})

// Each row is laid over ada, whose client_type is 0. An exact type goes before that, and a client
// of type 0 can still become 4 through its version or a playlist id other than 0. The version
// "musical 3" shows that merely starting with "music" is not enough.
test.each<{ told: NotifyRow; type?: number; isShown: boolean }>([
  { told: { client_type: '0' }, type: 0, isShown: true },
  { told: { client_type: '1' }, type: 1, isShown: false },
  { told: { client_type: '0', client_type_exact: '4' }, type: 4, isShown: true },
  { told: { client_type: '0', client_type_exact: '5' }, type: 5, isShown: true },
  { told: { client_type: '0', client_type_exact: '3' }, isShown: false },
  { told: { client_version: 'Duradaro 1' }, type: 4, isShown: true },
  { told: { client_version: 'music-1' }, type: 4, isShown: true },
  { told: { client_version: 'musical 3' }, type: 0, isShown: true },
  { told: { client_playlist_id: '0' }, type: 0, isShown: true },
  { told: { client_playlist_id: '3' }, type: 4, isShown: true },
])('a client with $told has the type $type', ({ told, type, isShown }) => {
  const { tell, model, service } = openSession()
  tell('notifycliententerview', { ...ada, ...told })
  expect(model.clientMap.get(5)?.type).toBe(type)
  // The exact type 3 leaves no type in the model, so the question is asked with 3 itself.
  expect(service.shouldShowClient(5, type ?? 3)).toBe(isShown)
})

test('a connection that was replaced changes nothing any more', () => {
  const notifyclientpoke = vi.fn()
  const { tell, connect, model, argsOf } = openSession({ commands: { notifyclientpoke } })
  connect()
  // tell still belongs to the first client, while model.client is the second, so the dispatcher
  // drops these commands before the model, the operations or the followers see them.
  tell('notifycliententerview', ada)
  tell('notifyconnectioninforequest', {})
  tell('notifyclientpoke', { invokerid: '5', msg: 'Hello' })
  expect(model.clientMap.size).toBe(0)
  expect(argsOf('replyConnectionInfoRequest')).toEqual([])
  expect(notifyclientpoke).not.toHaveBeenCalled()
})

test.each([
  { who: 'somebody', type: 0, hasEngine: false, reaches: ['markClientTalking', 'emitIncomingVoice'] },
  { who: 'somebody whom an engine plays', type: 0, hasEngine: true, reaches: ['noteRemoteVoiceActivity'] },
  { who: 'a music bot that an engine plays', type: 4, hasEngine: true, reaches: ['markClientTalking'] },
])('a packet of $who reaches $reaches', ({ type, hasEngine, reaches }) => {
  const { service, model, argsOf } = openSession()
  const events = createClientEvents(service.protocolLogger(() => client))
  const client = Object.assign(createTestClient(), { on: events.on })
  // Without this the recorder would answer undefined, which counts as a no.
  service.shouldShowTalkingIndicator = () => true
  service.listenTo(client)
  // An empty object is enough for an engine, as these cases depend only on whether there is one.
  Object.assign(model, { client, nativeVoice: hasEngine ? {} : null })
  model.clientMap.set(5, { ...newClientEntry(5), type })
  events.emit('voiceData', { clientId: 5, codec: 4, data: Uint8Array.of(1) })
  const ways = ['markClientTalking', 'noteRemoteVoiceActivity', 'emitIncomingVoice']
  // The filter keeps the order of ways, so reaches has to list its names in that order.
  expect(ways.filter((way) => argsOf(way).length > 0)).toEqual(reaches)
})

test('the own leave ends the session, unless it was only a channel', () => {
  const { tell, argsOf } = openSession()
  // Neither row may end the session: the first is the own client with reason 4, the second has
  // reason 5 but belongs to client 5. Only both together, as in the next call, do so.
  tell('notifyclientleftview', { clid: '1', reasonid: '4' }, { clid: '5', reasonid: '5', reasonmsg: 'Out' })
  expect(argsOf('handleSelfServerLeave')).toEqual([])
  tell('notifyclientleftview', { clid: '1', reasonid: '5', reasonmsg: 'Out' })
  expect(argsOf('handleSelfServerLeave')).toEqual([[{ clid: '1', reasonid: '5', reasonmsg: 'Out' }]])
})

test('descriptions leave a channel where it is, edits move it', () => {
  const { tell, model, argsOf } = openSession()
  tell('channellist', { cid: '1', channel_order: '0' }, { cid: '2', channel_order: '1' })
  tell('channellistfinished')
  // channel_order names the channel that comes before. The 0 in this row would put channel 2
  // first, but it is ignored and the order stays 1.
  tell('notifychanneldescriptionchanged', { cid: '2', channel_order: '0', channel_description: 'Welcome' })
  expect(model.channelMap.get(2n)).toMatchObject({ order: 1n, description: 'Welcome' })
  tell('notifychanneledited', { cid: '2', channel_order: '0' })
  // The edit puts channel 2 first, so its order becomes 0 and channel 1 now follows it with order
  // 2. The map still lists channel 1 first, as it was added first.
  expect([...model.channelMap.values()].map(({ order }) => order)).toEqual([2n, 0n])
  expect(argsOf('noteChannelListFinished')).toHaveLength(1)
})

test('the licence of the first packet counts until the server has told its own', () => {
  const { tell, model } = openSession()
  tell('initivexpand', { lt: '3' })
  expect(model.earlyLicenseId).toBe(3)
  // license goes before lt whenever it is present. The 7 is read as 0, and the lt of 3 beside it
  // does not step in.
  tell('initivexpand', { license: '7', lt: '3' })
  expect(model.earlyLicenseId).toBe(0)
})
