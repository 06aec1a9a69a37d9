/*
 * Breaks a connection, changes something on the server meanwhile, and checks whether the
 * microphone opens again and what people read about it. Each test starts its own voice server,
 * with Ada as the session under test and Bert as a second client who acts on rooms and people from
 * outside. `comeBack` plays one outage from loss to return, and `gate` shows for whom the
 * microphone opens. Speech goes on where Ada returns to where she was, and stays off with a
 * warning where she was put elsewhere behind her back.
 */
import type { RequestChannel, RequestInput } from '@brondal/shared/messages/index.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { openWay } from '@brondal/voice-server/testing/way.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestRegistry, type TestRegistry } from '../connections/testing.ts'
import type { CommandValues } from '../protocol/command.ts'
import { hashPassword } from '../protocol/passwords.ts'
import type { Session } from '../session/session.ts'
import { openTestSession, type TestSession } from '../session/test-session.ts'
import { setMuted } from './muting.ts'
import { setPttHeld, setVoiceActivation } from './talk-mode.ts'
import { openTestVoice } from './testing.ts'
import type { Voice } from './voice.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))

let server: VoiceServer
let registry: TestRegistry
let voice: Voice
/**
 * Read `openFor` for whom the microphone is open now, null for nobody, and `heardBy` for what has
 * come since it was last emptied.
 */
let gate: Awaited<ReturnType<typeof openTestVoice>>['gate']
let home: string
/**
 * It stays the same session through an outage, so its model can be read before and after one.
 */
let ada: Session
let bert: TestSession
/**
 * Set by `makeRoom` and not reset between tests, so whoever reads it has to make a room first.
 */
let room: bigint

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  server = await startVoiceServer({ name: 'Home' })
  registry = openTestRegistry()
  const opened = await openTestVoice(registry)
  voice = opened.voice
  gate = opened.gate
  bert = openTestSession('Bert')
  await bert.connect(server.port)
  home = await registry.enter(server)
  ada = registry.connections.trySession(home)!
  setVoiceActivation(voice, false, 50, false)
})
afterEach(async () => {
  // The clients leave before the server closes. `server` may by then be one that a test has put in
  // the place of the first.
  await Promise.all([registry.close(), bert.service.disconnect()])
  await server.close()
  vi.restoreAllMocks()
})

const ask = <Channel extends RequestChannel>(name: Channel, payload: RequestInput<Channel>) =>
  registry.ask(name, payload, home)
/** A room that lasts while somebody is in it. */
async function makeRoom(password: string): Promise<void> {
  // Ada is taken into the room that she creates. Bert's channel serves as the mark that she has
  // left the lobby, so he must still be there: from another channel the wait would end at once,
  // with the wrong room.
  await ask('connection.createChannel', { name: 'Séparée', password, channelType: 'temporary' })
  const lobby = bert.session.model.ownChannelId!
  await soon(() => expect(ada.model.ownChannelId).not.toBe(lobby))
  room = ada.model.ownChannelId!
}
const does = (command: string, values: CommandValues) =>
  bert.service.requireConnectedClient().execCommand(command, values)
const moves = (cid: bigint) =>
  does('clientmove', { clid: bert.service.ownClientId(), cid, cpw: hashPassword('tea') })

/** What happens in the room while Ada is away. */
async function comeBack(meanwhile: () => unknown = () => {}): Promise<void> {
  // Emptied in place, because the gate goes on filling this same array. What it holds afterwards
  // comes from this outage alone.
  gate.heardBy.length = 0
  ada.model.client!.giveUp(new Error('connection lost'))
  expect(ada.model.state).toBe('reconnecting')
  // Bert has to see her gone first. Otherwise `meanwhile` could run while the server still counts
  // her as present, and she would learn of the change in the usual way.
  await soon(() => expect(bert.names()).not.toContain('Ada'))
  await meanwhile()
  await registry.connections.handleSystemResume()
  // Being connected is not enough: while the model is unsettled, it may still be open where she
  // ends up.
  await soon(() => expect([ada.model.state, ada.model.isUnsettled]).toEqual(['connected', false]))
}

test.each<{ how: string; enter(): Promise<unknown> }>([
  { how: 'has made', enter: () => makeRoom('tea') },
  {
    how: 'has changed',
    // The room is entered without a password and gets one later, so coming back works only with
    // the password from the edit, not with the one from the entry.
    async enter() {
      await makeRoom('')
      await ask('connection.editChannel', { channelId: `ch-${room}`, password: 'tea' })
    },
  },
])('whoever $how the password of their room speaks there again after an outage', async ({ enter }) => {
  await enter()
  await moves(room)
  // The second outage starts from a session that has itself come back, so the password must
  // outlast the first return.
  for (const _ of ['once', 'twice']) {
    await comeBack()
    expect([ada.model.ownChannelId, gate.heardBy]).toEqual([room, ['channel']])
  }
})

type Loss = { when: string; meanwhile(): Promise<unknown>; says: string }
/**
 * Each `meanwhile` is a function because `room` has no value yet when this table is built. It runs
 * while Ada is away and Bert sits in the room.
 */
const LOSSES: Loss[] = [
  {
    when: 'it is gone',
    meanwhile: () => does('channeldelete', { cid: room, force: true }),
    says: 'Ziel-Channel nicht gefunden',
  },
  {
    when: 'it has another password',
    meanwhile: () =>
      does('channeledit', {
        cid: room,
        channel_password: hashPassword('coffee'),
        channel_flag_password: '1',
      }),
    says: 'Channel-Passwort ist falsch',
  },
  {
    when: 'it is full',
    // Bert fills the single place, so there is none left for Ada.
    meanwhile: () =>
      does('channeledit', { cid: room, channel_flag_maxclients_unlimited: '0', channel_maxclients: '1' }),
    says: 'Maximale Client-Anzahl im Channel erreicht',
  },
]

test.each(LOSSES)(
  'nobody elsewhere hears whoever does not get into their room again because $when',
  async ({ meanwhile, says }) => {
    // The key is down throughout. If nobody hears her afterwards, it is because she was turned
    // off, not because she had stopped talking.
    setVoiceActivation(voice, false, 50, true)
    setPttHeld(voice, true)
    await makeRoom('tea')
    await moves(room)
    await comeBack(meanwhile)
    expect([gate.heardBy, registry.connections.getActiveAudioState().inputMuted]).toEqual([[], true])
    expect(registry.sent('voice.warned')).toMatchObject([
      {
        text: `Auf „Home“ ist dein Mikrofon aus, bis du es einschaltest. Du bist nicht in „Séparée“: ${says}`,
      },
    ])
    // They have read it, and want to be heard here.
    setMuted(voice, false)
    // The key is still held, so turning the microphone on opens the gate at once, in the channel
    // where she is now.
    expect(gate.openFor).toBe('channel')
  },
)

test.each([
  {
    when: 'while they were asleep',
    isBehind: true,
    isHeard: false,
    reads: /^Auf „Home“ ist dein Mikrofon aus/,
  },
  { when: 'before their eyes', isBehind: false, isHeard: true, reads: /^Ada wurde von Channel Séparée/ },
])('whoever has been moved $when is heard there: $isHeard', async ({ isBehind, isHeard, reads }) => {
  const lobby = ada.model.ownChannelId!
  await makeRoom('tea')
  // Set by hand before the move, since the two cases differ in nothing else: the same move
  // silences her when she is behind and leaves her heard when she is not.
  ada.model.isBehind = isBehind
  await does('clientmove', { clid: ada.service.ownClientId(), cid: lobby })
  await soon(() => expect(ada.model.ownChannelId).toBe(lobby))
  expect(registry.sent('voice.warned')).toMatchObject([{ text: expect.stringMatching(reads) }])
  const heardBy = isHeard ? 'channel' : null
  expect(gate.openFor).toBe(heardBy)
  // A further outage must not overturn this: silence stays silence, and an open microphone opens
  // again.
  await comeBack()
  expect(gate.openFor).toBe(heardBy)
})

test('whoever has been moved over a dead line is there when they come back, and silent', async () => {
  const way = await openWay(server.port)
  await registry.enter(way)
  const lobby = ada.model.ownChannelId!
  await makeRoom('tea')
  // The line dies before the move, so Ada cannot hear of it until she is back. `comeBack` does not
  // fit here, as it would wait for Bert to see her leave.
  way.die()
  await does('clientmove', { clid: ada.service.ownClientId(), cid: lobby })
  gate.heardBy.length = 0
  ada.model.client!.giveUp(new Error('connection lost'))
  await registry.connections.handleSystemResume()
  await soon(() => expect(ada.model.state).toBe('connected'))
  expect([ada.model.ownChannelId, gate.heardBy]).toEqual([lobby, []])
  expect(registry.sent('voice.warned')).toMatchObject([
    { text: expect.stringMatching(/^Auf „Home“ ist dein Mikrofon aus.*von Bert$/) },
  ])
})

test('nobody on another server hears whoever comes back to its address', async () => {
  const { port } = server
  await bert.service.disconnect()
  await server.close()
  // The same port makes the new server answer at the old address. Ada gets there by reconnecting,
  // without having asked for it.
  server = await startVoiceServer({ name: 'New', port })
  await registry.connections.handleSystemResume()
  await soon(() => expect(ada.model.state).toBe('connected'))
  // No channel is asked for either, as the one she was in belonged to the former server.
  expect([gate.openFor, ada.model.lastConnectParams?.request.defaultChannel]).toEqual([null, undefined])
  expect(registry.sent('voice.warned')).toMatchObject([
    { text: expect.stringContaining('antwortet jetzt ein anderer Server') },
  ])
  // Whoever asks for a server knows where they go.
  const elsewhere = await startVoiceServer()
  await registry.enter(elsewhere)
  await soon(() => expect(gate.openFor).toBe('channel'))
  await elsewhere.close()
})

test('whoever looks at another server reads that they are heard again where they were', async () => {
  const elsewhere = await startVoiceServer()
  await registry.enter(elsewhere, { newTab: true })
  await registry.connections.setActive({ connectionId: home })
  setMuted(voice, false)
  // With the home tab in front, this return brings no message. The next one happens behind the
  // other tab, and there she is told.
  await comeBack()
  const work = registry.connections.listConnections().connections.at(-1)!.id
  await registry.connections.setActive({ connectionId: work })
  expect(registry.sent('voice.warned')).toEqual([])
  await comeBack()
  expect([gate.heardBy.at(-1), registry.sent('voice.warned')]).toEqual([
    'channel',
    [{ text: 'Auf „Home“ ist dein Mikrofon jetzt wieder an.' }],
  ])
  await registry.connections.disconnect({ connectionId: work })
  await elsewhere.close()
})

test('whoever holds the key through an outage is heard again, also with another server open', async () => {
  const elsewhere = await startVoiceServer()
  await registry.enter(elsewhere, { newTab: true })
  await registry.connections.setActive({ connectionId: home })
  setMuted(voice, false)
  setVoiceActivation(voice, false, 50, true)
  setPttHeld(voice, true)
  await comeBack()
  // A single entry: the held key opened the microphone once, with nothing in between for the other
  // server.
  expect(gate.heardBy).toEqual(['channel'])
  await registry.connections.disconnectAll()
  await elsewhere.close()
})

test('a microphone that is open elsewhere is not handed on to where nobody wanted to be', async () => {
  await makeRoom('tea')
  const elsewhere = await startVoiceServer()
  const work = await registry.enter(elsewhere, { newTab: true })
  await comeBack(() => does('channeldelete', { cid: room, force: true }))
  expect(gate.openFor).toBe('channel')
  await registry.connections.disconnect({ connectionId: work })
  // The home tab is still connected, but Ada did not get back into her room there. When the other
  // tab closes, the microphone therefore goes to nobody instead of falling back to home.
  expect([gate.openFor, registry.connections.getTransmitConnectionId()]).toEqual([null, null])
  await elsewhere.close()
})
