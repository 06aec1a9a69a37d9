import { soon } from '@brondal/shared/testing/soon.ts'
import type { WhisperHoldBinding } from '@brondal/shared/whisper/records.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestRegistry, type TestRegistry } from '../../connections/testing.ts'
import type { SessionCore } from '../../session/core.ts'
import { hearNews } from '../../session/staying/hear-news.ts'
import { openTestSession, type TestSession } from '../../session/test-session.ts'
import { openTestVoice } from '../testing.ts'

let server: VoiceServer
let registry: TestRegistry
let voice: ReturnType<typeof openTestVoice>['service']
let gate: ReturnType<typeof openTestVoice>['gate']
let ada: SessionCore
let others: TestSession[]

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  server = await startVoiceServer()
  registry = openTestRegistry()
  const opened = openTestVoice(registry)
  voice = opened.service
  gate = opened.gate
  others = []
  ada = registry.connections.trySession(await registry.enter(server)) as SessionCore
  // Without a key, all that is no whisper goes to the channel.
  voice.setVoiceActivation(true, 50, false)
})
afterEach(async () => {
  vi.useRealTimers()
  await Promise.all([registry.close(), ...others.map(({ service }) => service.disconnect())])
  await server.close()
  vi.restoreAllMocks()
})

async function join(name: string) {
  const session = openTestSession(name)
  others.push(session)
  await session.connect(server.port)
  const clientId = session.service.ownClientId()
  await soon(() => expect(ada.model.clientMap.get(clientId)?.uid).toBeTruthy())
  return { ...session, clientId, uid: ada.model.clientMap.get(clientId)!.uid }
}
async function leave({ service, clientId }: { service: TestSession['service']; clientId: number }) {
  await service.disconnect()
  await soon(() => expect(ada.model.clientMap.has(clientId)).toBe(false))
}
const toClients = (...clientIds: number[]) => ({ clientIds, channelIds: [] })
const whisperTo = (clientId: number) => {
  voice.startWhisper({ userId: `u-${clientId}`, nickname: '', ...toClients(clientId) })
  voice.setWhisperHeld(true)
}
const notices = () => registry.sent('voice.whisperFailed').map(({ code }) => code)
const isLampLit = () => !!ada.model.clientVisualState.get(ada.service.ownClientId())?.whispering
const shown = () => registry.sent('voice.stateChanged').at(-1)!

test('a whisper that is held through a reconnect finds its people, and never the channel', async () => {
  const bert = await join('Bert')
  voice.configureWhisperHoldBindings([list({ clientIds: [bert.clientId] })])
  voice.onWhisperAuxHold('friends', true)
  expect([gate.openFor, gate.waitsForSpeech, isLampLit()]).toEqual([toClients(bert.clientId), false, true])
  gate.heardBy.length = 0

  ada.model.client!.giveUp(new Error('connection lost'))
  expect([gate.openFor, ada.model.state]).toEqual([null, 'reconnecting'])
  await bert.service.disconnect()
  // He may have got the id that was Bert's.
  const cara = openTestSession('Cara')
  others.push(cara)
  await cara.connect(server.port)
  await ada.service.handleSystemResume()
  await soon(() => expect(ada.model.clientMap.has(cara.service.ownClientId())).toBe(true))
  expect([gate.openFor, isLampLit(), shown().whisperHeld]).toEqual([null, false, true])

  await bert.connect(server.port)
  const found = toClients(bert.service.ownClientId())
  await soon(() => expect(gate.openFor).toEqual(found))
  expect([gate.heardBy, isLampLit()]).toEqual([[found], true])
  voice.onWhisperAuxHold('friends', false)
  expect([gate.openFor, gate.waitsForSpeech, isLampLit()]).toEqual(['channel', true, false])
})

test('a whisper is for one server, whichever the devices serve', async () => {
  const bert = await join('Bert')
  whisperTo(bert.clientId)
  gate.heardBy.length = 0
  const elsewhere = await startVoiceServer()
  await registry.enter(elsewhere, { newTab: true })
  await soon(() => expect(voice.isServingTab()).toBe(true))
  expect([gate.openFor, gate.heardBy]).toEqual([null, []])

  // With its tab goes the last place where people could end it.
  await registry.connections.disconnect({ connectionId: ada.connectionId })
  expect(shown().whisperHeld).toBe(false)
  // After three seconds without anybody to hear it, the microphone is off.
  voice.setMuted(false)
  expect(gate.openFor).toBe('channel')
  await registry.connections.disconnect()
  await elsewhere.close()
})

test('whoever opens the microphone on another server is heard there, and whispers no more', async () => {
  const elsewhere = await startVoiceServer()
  const work = await registry.enter(elsewhere, { newTab: true })
  await registry.connections.setActive({ connectionId: ada.connectionId })
  voice.setMuted(false)
  const bert = await join('Bert')
  whisperTo(bert.clientId)
  await registry.connections.setActive({ connectionId: work })
  expect(gate.openFor).toEqual(toClients(bert.clientId))
  voice.setMuted(false)
  await soon(() => expect([gate.openFor, shown().whisperHeld]).toEqual(['channel', false]))
  await registry.connections.disconnect()
  await elsewhere.close()
})

const list = (more: Partial<WhisperHoldBinding>): WhisperHoldBinding => ({
  id: 'friends',
  binding: 'f8',
  label: 'Friends',
  serverKey: `uid:${ada.model.serverInfo!.uniqueId}`,
  ...more,
})

test('the key of a list reaches those of it who are there, and nobody else until it is let go', async () => {
  const bert = await join('Bert')
  const [lobby] = ada.model.channelMap.keys()
  const friends = list({
    targetUids: [bert.uid, 'gone', ada.model.clientMap.get(ada.service.ownClientId())!.uid],
  })
  const channel = list({ id: 'lobby', binding: ' f9 ', targetChannelIds: [Number(lobby), 4711] })
  expect(voice.configureWhisperHoldBindings([friends, channel, list({ binding: ' ' })])).toEqual([
    { id: 'friends', binding: 'f8' },
    { id: 'lobby', binding: 'f9' },
  ])

  voice.onWhisperAuxHold('friends', true)
  voice.onWhisperAuxHold('lobby', true)
  voice.onWhisperAuxHold('lobby', false)
  expect([gate.openFor, shown()]).toMatchObject([
    toClients(bert.clientId),
    { whisperHeld: true, whisperTarget: { userId: `u-${bert.clientId}`, label: 'Friends' } },
  ])
  voice.configureWhisperHoldBindings([friends])
  expect(gate.openFor).toEqual(toClients(bert.clientId))
  voice.configureWhisperHoldBindings([channel])
  expect(gate.openFor).toBe('channel')

  voice.onWhisperAuxHold('lobby', true)
  expect(gate.openFor).toEqual({ clientIds: [], channelIds: [Number(lobby)] })
  voice.onWhisperAuxHold('lobby', false)
  expect([gate.openFor, notices()]).toEqual(['channel', []])
})

test('of all that is held, the last counts, and the channel hears nothing until the end', async () => {
  const [bert, cara] = [await join('Bert'), await join('Cara')]
  const [toBert, toCara] = [toClients(bert.clientId), toClients(cara.clientId)]
  const lobby = { clientIds: [], channelIds: [Number([...ada.model.channelMap.keys()][0])] }
  voice.configureWhisperHoldBindings([
    list({ id: 'bert', targetUids: [bert.uid] }),
    list({ id: 'lobby', targetChannelIds: lobby.channelIds }),
  ])
  gate.heardBy.length = 0
  const heard = [
    () => voice.onWhisperAuxHold('bert', true),
    () => voice.onWhisperAuxHold('lobby', true),
    () => voice.onWhisperAuxHold('bert', false),
    () => whisperTo(cara.clientId),
    () => voice.onWhisperAuxHold('bert', true),
    () => voice.onWhisperAuxHold('lobby', false),
    () => voice.onWhisperAuxHold('bert', false),
    () => voice.onWhisperAuxHold('bert', true),
    () => voice.stopWhisper(),
  ].map((act) => {
    act()
    return gate.openFor
  })
  expect(heard).toEqual([toBert, lobby, lobby, toCara, toBert, toBert, toCara, toBert, toBert])
  expect(gate.heardBy).not.toContain('channel')
  voice.onWhisperAuxHold('bert', false)
  expect([gate.openFor, shown().whisperHeld]).toEqual(['channel', false])
})

test('the key of a list reaches those on the server where people speak, whichever tab they look at', async () => {
  const elsewhere = await startVoiceServer()
  const work = await registry.enter(elsewhere, { newTab: true })
  const workKey = `uid:${registry.connections.trySession(work)!.model.serverInfo!.uniqueId}`
  await registry.connections.setActive({ connectionId: ada.connectionId })
  voice.setMuted(false)
  const bert = await join('Bert')
  await registry.connections.setActive({ connectionId: work })
  const atWork = list({ targetUids: ['boss'], serverKey: workKey })
  const keys = voice.configureWhisperHoldBindings([atWork, list({ targetUids: [bert.uid] })])
  voice.onWhisperAuxHold('friends', true)
  expect([keys.length, gate.openFor, notices()]).toEqual([1, toClients(bert.clientId), []])
  voice.onWhisperAuxHold('friends', false)

  // Only who wants to be heard at work is told to unmute there.
  await leave(bert)
  for (const people of [list({ targetUids: [bert.uid] }), atWork]) {
    voice.configureWhisperHoldBindings([people])
    voice.onWhisperAuxHold('friends', true)
    voice.onWhisperAuxHold('friends', false)
  }
  expect(notices()).toEqual(['targets_unresolved', 'mic_muted'])
  await registry.connections.disconnect()
  await elsewhere.close()
})

test.each([
  { when: 'the list is empty', more: {}, notice: 'list_empty' },
  { when: 'all are offline', more: { targetUids: ['gone'] }, notice: 'targets_unresolved' },
  { when: 'it cannot be read', more: { targetUids: [], targetCount: 2 }, notice: 'targets_unresolved' },
  {
    when: 'it is of another server',
    more: { targetChannelIds: [1], serverKey: 'uid:other' },
    notice: 'targets_unresolved',
  },
])('nobody hears a whisper when $when, and people are told once', ({ more, notice }) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  voice.configureWhisperHoldBindings([list(more)])
  for (const isHeld of [true, false, true]) voice.onWhisperAuxHold('friends', isHeld)
  expect([gate.openFor, notices()]).toEqual([null, [notice]])
  voice.onWhisperAuxHold('friends', false)
  vi.advanceTimersByTime(8000)
  voice.onWhisperAuxHold('friends', true)
  expect(notices()).toEqual([notice, notice])
})

const refuse = () => hearNews(ada, 'error', { id: '1804', msg: 'no whisper targets' })

test.each([
  { when: 'with a key to talk', pushToTalk: true, end: leave },
  { when: 'with an open microphone', pushToTalk: false, end: leave },
  { when: 'when the server refuses it', pushToTalk: false, end: refuse },
])(
  'whoever reads that nobody hears their whisper is heard by nobody, and sees it, $when',
  async ({ pushToTalk, end }) => {
    voice.setVoiceActivation(false, 50, pushToTalk)
    const bert = await join('Bert')
    whisperTo(bert.clientId)
    voice.setPttHeld(true)
    gate.heardBy.length = 0
    await end(bert)
    await soon(() => expect(notices()).toEqual(['no_server_targets']))
    if (end === leave) await bert.connect(server.port)
    await soon(() => expect(ada.model.clientMap.get(bert.service.ownClientId())?.uid).toBe(bert.uid))
    // Whatever people do now, he hears nothing of it.
    voice.setVoiceActivation(false, 50, pushToTalk)
    const silence = { whisperHeld: false, whisperTarget: undefined, muted: !pushToTalk }
    expect([gate.heardBy, shown()]).toMatchObject([[], silence])
    voice.setMuted(false)
    expect(gate.openFor).toBe(pushToTalk ? null : 'channel')
  },
)

test('a whisper that the server refuses stays silent until the key is let go', async () => {
  const bert = await join('Bert')
  voice.configureWhisperHoldBindings([list({ targetUids: [bert.uid] })])
  voice.onWhisperAuxHold('friends', true)
  refuse()
  voice.setVoiceActivation(false, 50, false)
  expect([gate.openFor, notices()]).toEqual([null, ['no_server_targets']])
  voice.onWhisperAuxHold('friends', false)
  voice.onWhisperAuxHold('friends', true)
  expect(gate.openFor).toEqual(toClients(bert.clientId))
})

test('a whisper waits for the microphone to be unmuted', async () => {
  const bert = await join('Bert')
  voice.setMuted(true)
  whisperTo(bert.clientId)
  expect([gate.openFor, notices()]).toEqual([null, ['mic_muted']])
  expect(registry.sent('connection.soundTriggered').at(-1)).toMatchObject({ key: 'microphone.muted' })
  voice.setMuted(false)
  expect(gate.openFor).toEqual(toClients(bert.clientId))
})
