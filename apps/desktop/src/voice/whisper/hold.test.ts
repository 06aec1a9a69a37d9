import { soon } from '@brondal/shared/testing/soon.ts'
import type { WhisperHoldBinding } from '@brondal/shared/whisper/records.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestRegistry, type TestRegistry } from '../../connections/testing.ts'
import type { SessionCore } from '../../session/core.ts'
import { hearNews } from '../../session/staying/hear-news.ts'
import { openTestSession, type TestSession } from '../../session/test-session.ts'
import { setMuted } from '../muting.ts'
import { setPttHeld, setVoiceActivation } from '../talk-mode.ts'
import { openTestVoice } from '../testing.ts'
import type { Voice } from '../voice.ts'
import { endWhisperHold, keepFromChannel, setWhisperHeld, startWhisper } from './hold.ts'
import { configureWhisperHoldBindings, onWhisperAuxHold } from './lists.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))

let server: VoiceServer
let registry: TestRegistry
let voice: Voice
let gate: Awaited<ReturnType<typeof openTestVoice>>['gate']
let ada: SessionCore
let others: TestSession[]

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  server = await startVoiceServer()
  registry = openTestRegistry()
  const opened = await openTestVoice(registry)
  voice = opened.voice
  gate = opened.gate
  others = []
  ada = registry.connections.trySession(await registry.enter(server)) as SessionCore
  // Without a key, all that is no whisper goes to the channel.
  setVoiceActivation(voice, true, 50, false)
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
  startWhisper(voice, { userId: `u-${clientId}`, nickname: '', ...toClients(clientId) })
  setWhisperHeld(voice, true)
}
const notices = () => registry.sent('voice.whisperFailed').map(({ code }) => code)
const isLampLit = () => !!ada.model.clientVisualState.get(ada.service.ownClientId())?.whispering
const shown = () => registry.sent('voice.stateChanged').at(-1)!

test('a whisper that is held through a reconnect finds its people, and never the channel', async () => {
  const bert = await join('Bert')
  configureWhisperHoldBindings(voice, [list({ clientIds: [bert.clientId] })])
  keepFromChannel(voice, true)
  expect(gate.openFor).toBeNull()
  onWhisperAuxHold(voice, 'friends', true)
  keepFromChannel(voice, false)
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
  expect([gate.openFor, isLampLit(), shown().whisperHeld]).toEqual([null, false, false])

  await bert.connect(server.port)
  const found = toClients(bert.service.ownClientId())
  await soon(() => expect(gate.openFor).toEqual(found))
  expect([gate.heardBy, isLampLit(), shown().whisperHeld]).toEqual([[found], true, true])
  onWhisperAuxHold(voice, 'friends', false)
  expect([gate.openFor, gate.waitsForSpeech, isLampLit()]).toEqual(['channel', true, false])
})

test('a whisper goes on when people look at another server, and ends with its own', async () => {
  const bert = await join('Bert')
  whisperTo(bert.clientId)
  const elsewhere = await startVoiceServer()
  await registry.enter(elsewhere, { newTab: true })
  expect([gate.openFor, shown().micElsewhereActive]).toEqual([toClients(bert.clientId), true])

  // With its tab goes the last place where people could end it.
  gate.heardBy.length = 0
  await registry.connections.disconnect({ connectionId: ada.connectionId })
  expect([shown().whisperHeld, gate.heardBy, notices()]).toEqual([false, [], []])
  setMuted(voice, false)
  await soon(() => expect(gate.openFor).toBe('channel'))
  await registry.connections.disconnect()
  await elsewhere.close()
})

test('whoever opens the microphone on another server is heard there, and whispers no more', async () => {
  const elsewhere = await startVoiceServer()
  const work = await registry.enter(elsewhere, { newTab: true })
  await registry.connections.setActive({ connectionId: ada.connectionId })
  setMuted(voice, false)
  const bert = await join('Bert')
  whisperTo(bert.clientId)
  await registry.connections.setActive({ connectionId: work })
  expect(gate.openFor).toEqual(toClients(bert.clientId))
  setMuted(voice, false)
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
  expect(configureWhisperHoldBindings(voice, [friends, channel, list({ binding: ' ' })])).toEqual([
    { id: 'friends', binding: 'f8' },
    { id: 'lobby', binding: 'f9' },
  ])

  onWhisperAuxHold(voice, 'friends', true)
  onWhisperAuxHold(voice, 'lobby', true)
  onWhisperAuxHold(voice, 'lobby', false)
  expect([gate.openFor, shown()]).toMatchObject([
    toClients(bert.clientId),
    { whisperHeld: true, whisperTarget: { userId: `u-${bert.clientId}`, label: 'Friends' } },
  ])
  configureWhisperHoldBindings(voice, [friends])
  expect(gate.openFor).toEqual(toClients(bert.clientId))
  configureWhisperHoldBindings(voice, [channel])
  onWhisperAuxHold(voice, 'friends', false)
  expect(gate.openFor).toBe('channel')

  onWhisperAuxHold(voice, 'lobby', true)
  expect(gate.openFor).toEqual({ clientIds: [], channelIds: [Number(lobby)] })
  onWhisperAuxHold(voice, 'lobby', false)
  expect([gate.openFor, notices()]).toEqual(['channel', []])
})

test('of all that is held, the last counts, and the channel hears nothing until the end', async () => {
  const [bert, cara] = [await join('Bert'), await join('Cara')]
  const [toBert, toCara] = [toClients(bert.clientId), toClients(cara.clientId)]
  const lobby = { clientIds: [], channelIds: [Number([...ada.model.channelMap.keys()][0])] }
  configureWhisperHoldBindings(voice, [
    list({ id: 'bert', targetUids: [bert.uid] }),
    list({ id: 'lobby', targetChannelIds: lobby.channelIds }),
  ])
  gate.heardBy.length = 0
  const heard = [
    () => onWhisperAuxHold(voice, 'bert', true),
    () => onWhisperAuxHold(voice, 'lobby', true),
    () => onWhisperAuxHold(voice, 'bert', false),
    () => whisperTo(cara.clientId),
    () => onWhisperAuxHold(voice, 'bert', true),
    () => onWhisperAuxHold(voice, 'lobby', false),
    () => onWhisperAuxHold(voice, 'bert', false),
    () => onWhisperAuxHold(voice, 'bert', true),
    () => endWhisperHold(voice),
  ].map((act) => {
    act()
    return gate.openFor
  })
  expect(heard).toEqual([toBert, lobby, lobby, toCara, toBert, toBert, toCara, toBert, toBert])
  expect(gate.heardBy).not.toContain('channel')
  onWhisperAuxHold(voice, 'bert', false)
  expect([gate.openFor, shown().whisperHeld]).toEqual(['channel', false])
})

test('the key of a list reaches those on the server where people speak, whichever tab they look at', async () => {
  const elsewhere = await startVoiceServer()
  const work = await registry.enter(elsewhere, { newTab: true })
  const workKey = `uid:${registry.connections.trySession(work)!.model.serverInfo!.uniqueId}`
  await registry.connections.setActive({ connectionId: ada.connectionId })
  setMuted(voice, false)
  const bert = await join('Bert')
  await registry.connections.setActive({ connectionId: work })
  const atWork = list({ targetUids: ['boss'], serverKey: workKey })
  const keys = configureWhisperHoldBindings(voice, [atWork, list({ targetUids: [bert.uid] })])
  onWhisperAuxHold(voice, 'friends', true)
  expect([keys.length, gate.openFor, notices()]).toEqual([1, toClients(bert.clientId), []])
  onWhisperAuxHold(voice, 'friends', false)

  // Only who wants to be heard at work is told to unmute there.
  await leave(bert)
  for (const people of [list({ targetUids: [bert.uid] }), atWork]) {
    configureWhisperHoldBindings(voice, [people])
    onWhisperAuxHold(voice, 'friends', true)
    onWhisperAuxHold(voice, 'friends', false)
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
  vi.useFakeTimers({ toFake: ['performance'] })
  configureWhisperHoldBindings(voice, [list(more)])
  for (const isHeld of [true, false, true]) onWhisperAuxHold(voice, 'friends', isHeld)
  expect([gate.openFor, notices()]).toEqual([null, [notice]])
  onWhisperAuxHold(voice, 'friends', false)
  vi.advanceTimersByTime(8000)
  onWhisperAuxHold(voice, 'friends', true)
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
    setVoiceActivation(voice, false, 50, pushToTalk)
    const bert = await join('Bert')
    whisperTo(bert.clientId)
    setPttHeld(voice, true)
    gate.heardBy.length = 0
    await end(bert)
    await soon(() => expect(notices()).toEqual(['no_server_targets']))
    if (end === leave) await bert.connect(server.port)
    await soon(() => expect(ada.model.clientMap.get(bert.service.ownClientId())?.uid).toBe(bert.uid))
    // Whatever people do now, he hears nothing of it.
    setVoiceActivation(voice, false, 50, pushToTalk)
    const silence = { whisperHeld: false, whisperTarget: undefined, muted: !pushToTalk }
    expect([gate.heardBy, shown()]).toMatchObject([[], silence])
    setMuted(voice, false)
    expect(gate.openFor).toBe(pushToTalk ? null : 'channel')
  },
)

test('a whisper that the server refuses stays silent until the key is let go', async () => {
  const bert = await join('Bert')
  configureWhisperHoldBindings(voice, [list({ targetUids: [bert.uid] })])
  onWhisperAuxHold(voice, 'friends', true)
  refuse()
  setVoiceActivation(voice, false, 50, false)
  expect([gate.openFor, notices()]).toEqual([null, ['no_server_targets']])
  onWhisperAuxHold(voice, 'friends', false)
  onWhisperAuxHold(voice, 'friends', true)
  expect(gate.openFor).toEqual(toClients(bert.clientId))
})

test('people read why nobody hears them while they hold a whisper key that does not whisper', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const heldFor = (durationMs: number) => {
    keepFromChannel(voice, true)
    vi.advanceTimersByTime(durationMs)
    keepFromChannel(voice, false)
    return registry.sent('voice.warned').length
  }
  expect([heldFor(300), heldFor(900), heldFor(1100)]).toEqual([0, 0, 1])
})

test('a whisper waits for the microphone to be unmuted', async () => {
  const bert = await join('Bert')
  setMuted(voice, true)
  whisperTo(bert.clientId)
  expect([gate.openFor, notices()]).toEqual([null, ['mic_muted']])
  expect(registry.sent('connection.soundTriggered').at(-1)).toMatchObject({ key: 'microphone.muted' })
  setMuted(voice, false)
  expect(gate.openFor).toEqual(toClients(bert.clientId))
})
