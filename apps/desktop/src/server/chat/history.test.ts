import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestRegistry, type TestRegistry } from '../../connections/testing.ts'
import { Failure } from '../../i18n/failure.ts'
import type { Session, TabSession } from '../../session/session.ts'
import { openTestSession } from '../../session/test-session.ts'
import { deleteChannelChatMessage, sendChatMessage } from './messages.ts'

let home: VoiceServer
let elsewhere: VoiceServer
let registry: TestRegistry
let ask: TestRegistry['ask']
let lobby: string

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  home = await startVoiceServer({ name: 'Home' })
  elsewhere = await startVoiceServer({ name: 'Elsewhere' })
  registry = openTestRegistry()
  ask = registry.ask
  await registry.enter(home)
  lobby = `ch-${registry.connections.active().model.ownChannelId}`
})

afterEach(async () => {
  await registry.close()
  await Promise.all([home.close(), elsewhere.close()])
  vi.restoreAllMocks()
})

const textsIn = async (id: string) =>
  (await ask('chat.getMessages', id)).filter(({ system }) => !system).map(({ text }) => text)
/** Resolves once the server has sent the line back. */
async function say(text: string, channelId = lobby) {
  await ask('chat.send', { channelId, text })
  return soon(() => registry.sent('chat.messageAdded').find((line) => line.text === text) ?? expect.fail())
}

test('a line is kept with the time of the server, by which it is deleted', async () => {
  await say('one')
  const two = await say('two')
  await say('three')
  expect(two).toMatchObject({ own: true, author: 'Ada', targetMode: 2, channelId: lobby })
  // The server's own history holds the same lines.
  expect(await textsIn(lobby)).toEqual(['one', 'two', 'three'])
  await ask('chat.deleteMessage', { channelId: lobby, timestamp: two.timestamp })
  expect(await textsIn(lobby)).toEqual(['one', 'three'])

  await registry.connections.disconnect()
  await registry.enter(home)
  expect(await textsIn(lobby)).toEqual(['one', 'three'])
  await ask('chat.clear', lobby)
  expect(await textsIn(lobby)).toEqual([])
})

test('whoever enters a channel writes there before the server has answered, and no more where they were', async () => {
  const [kitchen] = home.scene.addChannels([{ name: 'Kitchen' }]).map((id) => `ch-${id}`)
  const { channelMap } = registry.connections.active().model
  await soon(() =>
    expect(
      channelMap
        .values()
        .map(({ name }) => name)
        .toArray(),
    ).toContain('Kitchen'),
  )
  const entering = ask('connection.joinChannel', { channelId: kitchen! })
  const late = ask('chat.send', { channelId: lobby, text: 'Bye' })
  await Promise.all([
    ask('chat.send', { channelId: kitchen!, text: 'Hi' }),
    expect(late).rejects.toThrow('nicht in diesem Channel'),
    entering,
  ])
  expect([await textsIn(kitchen!), await textsIn(lobby)]).toEqual([['Hi'], []])
})

test('what others wrote while nobody was connected is there afterwards, without what was cleared', async () => {
  const bob = openTestSession('Bob')
  await bob.connect(home.port)
  await say('cleared')
  await ask('chat.clear', lobby)
  await say('kept')
  await (registry.connections.active() as TabSession).service.disconnect()
  await sendChatMessage(bob.session, lobby, 'missed')
  await bob.service.disconnect()
  await registry.enter(home)
  expect(await textsIn(lobby)).toEqual(['kept', 'missed'])
  expect(await ask('chat.getMessages', lobby)).toMatchObject([
    { own: true },
    { own: false, author: 'Bob', authorUid: bob.identity.uniqueId },
  ])
})

test('people read what was written in a channel while they were elsewhere, and see it go when it is deleted', async () => {
  const bob = openTestSession('Bob')
  await bob.connect(home.port)
  const ada = registry.connections.active()
  const [denId] = home.scene.addChannels([{ name: 'Den' }]) as [number]
  const [den, lobbyId] = [`ch-${denId}`, Number(lobby.slice(3))]
  const move = async ({ model, service }: Session, channelId: number) => {
    home.scene.moveClient(service.ownClientId(), channelId)
    await soon(() => expect(model.ownChannelId).toBe(BigInt(channelId)))
  }
  await move(bob.session, denId)
  await sendChatMessage(bob.session, den, 'early')
  expect(await textsIn(den)).toEqual(['early'])
  await sendChatMessage(bob.session, den, 'missed')
  expect(await textsIn(den)).toEqual(['early', 'missed'])

  await sendChatMessage(bob.session, den, 'hunter2')
  await move(ada, denId)
  await say('heard', den)
  await move(ada, lobbyId)
  await sendChatMessage(bob.session, den, 'late')
  await move(ada, denId)
  expect(await textsIn(den)).toEqual(['early', 'missed', 'hunter2', 'heard', 'late'])

  await move(ada, lobbyId)
  const hunter2 = (await ask('chat.getMessages', den)).find(({ text }) => text === 'hunter2')!
  await deleteChannelChatMessage(bob.session, den, hunter2.timestamp)
  await soon(() => expect(registry.sent('chat.messageDeleted')).toMatchObject([{ id: hunter2.id }]))
  expect(await textsIn(den)).toEqual(['early', 'missed', 'heard', 'late'])
  await bob.service.disconnect()
})

test('each tab has its own chat, and forgets it on another server', async () => {
  const [partner] = home.scene.addClients([{ nickname: 'Bob' }])
  await say('at home')
  await say('to Bob', `pm-${partner}`)
  await registry.enter(home)
  expect([await textsIn(lobby), await textsIn(`pm-${partner}`)]).toEqual([['at home'], ['to Bob']])

  const { activeConnectionId } = registry.connections.listConnections()
  await registry.enter(elsewhere, { newTab: true })
  expect(await textsIn(lobby)).toEqual([])
  await say('elsewhere')
  await registry.connections.disconnect()
  expect([registry.connections.getActiveConnectionId(), await textsIn(lobby)]).toEqual([
    activeConnectionId,
    ['at home'],
  ])

  await registry.enter(elsewhere)
  expect([await textsIn(lobby), await textsIn(`pm-${partner}`)]).toEqual([['elsewhere'], []])
  const log = (await ask('chat.getMessages', 'server-root')).map(({ text }) => text)
  expect(log).toEqual(
    expect.arrayContaining(['Verbunden zu Server: "Home"', 'Verbunden zu Server: "Elsewhere"']),
  )
})

test('a message that could not be sent says so in its conversation', async () => {
  await expect(ask('chat.send', { channelId: 'pm-uid-Eve', text: 'Hi' })).rejects.toThrow('nicht online')
  expect(await ask('chat.getMessages', 'pm-uid-Eve')).toMatchObject([
    { text: 'Nachricht fehlgeschlagen: Privatchat-Partner ist nicht online', system: true, level: 'error' },
  ])
})

test('a line that cannot go out yet stands in its conversation as not yet sent, and once as soon as it is', async () => {
  await textsIn(lobby)
  const handle = registry.connections.active().model.client!.getNativeHandle()!
  const send = handle.send_command.bind(handle)
  const line = Promise.withResolvers<void>()
  handle.send_command = (...command) => void line.promise.then(() => send(...command))
  const saying = ask('chat.send', { channelId: lobby, text: 'Hi' })
  const isUnsent = true
  const { id } = await soon(
    () => registry.sent('chat.messageAdded').find((sent) => sent.isUnsent) ?? expect.fail(),
  )
  expect(await ask('chat.getMessages', lobby)).toMatchObject([
    { id, isUnsent, own: true, author: 'Ada', text: 'Hi' },
  ])

  line.resolve()
  await saying
  const lines = await ask('chat.getMessages', lobby)
  expect(lines).toMatchObject([{ id, own: true, targetMode: 2, text: 'Hi' }])
  expect(lines[0]).not.toHaveProperty('isUnsent')
  expect(registry.sent('chat.messageDeleted')).toEqual([])
})

test('when the connection is lost before the answer, the history tells what became of the line', async () => {
  const client = () => registry.connections.active().model.client!
  const sayAndLose = () => {
    const saying = ask('chat.send', { channelId: lobby, text: 'Hi' })
    client().giveUp(new Failure('connection.lostByNetworkChange'))
    return saying
  }
  await sayAndLose()
  expect(await textsIn(lobby)).toEqual(['Hi'])

  client().getNativeHandle()!.send_command = () => {}
  await expect(sayAndLose()).rejects.toThrow('Netz')
  expect(await ask('chat.getMessages', lobby)).toMatchObject([
    { text: 'Hi' },
    { text: expect.stringContaining('nicht bestätigt'), system: true, level: 'error' },
  ])
})

test('a private conversation stays whole when the partner becomes known', async () => {
  const [partner] = home.scene.addClients([{ nickname: 'Bob' }])
  const { clientMap } = registry.connections.active().model
  const known = await soon(() => clientMap.get(partner!) ?? expect.fail())
  clientMap.set(known.id, { ...known, uid: '' })
  await say('one', `pm-${partner}`)
  clientMap.set(known.id, known)
  await say('two', `pm-${partner}`)
  expect(await textsIn(`pm-${partner}`)).toEqual(['one', 'two'])
})
