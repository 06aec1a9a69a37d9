import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestRegistry, type TestRegistry } from '../connections/testing.ts'
import { soon } from '../testing/soon.ts'

let home: VoiceServer
let elsewhere: VoiceServer
let registry: TestRegistry
let chat: TestRegistry['chat']
let lobby: string

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  home = await startVoiceServer({ name: 'Home' })
  elsewhere = await startVoiceServer({ name: 'Elsewhere' })
  registry = openTestRegistry()
  chat = registry.chat
  await registry.enter(home)
  lobby = `ch-${registry.connections.active().getOwnClientSnapshot().channelId}`
})

afterEach(async () => {
  await registry.close()
  await Promise.all([home.close(), elsewhere.close()])
  vi.restoreAllMocks()
})

const textsIn = async (id: string) =>
  (await chat.getMessages(id)).filter(({ system }) => !system).map(({ text }) => text)
/** Resolves once the server has sent the line back. */
async function say(text: string, channelId = lobby) {
  await chat.sendMessage({ channelId, text })
  return soon(() => registry.sent('chat.messageAdded').find((line) => line.text === text) ?? expect.fail())
}

test('a line is kept with the time of the server, by which it is deleted', async () => {
  await say('one')
  const two = await say('two')
  await say('three')
  expect(two).toMatchObject({ own: true, author: 'Ada', targetMode: 2, channelId: lobby })
  // The server's own history holds the same lines.
  expect(await textsIn(lobby)).toEqual(['one', 'two', 'three'])
  await chat.deleteChannelMessage({ channelId: lobby, timestamp: two.timestamp })
  expect(await textsIn(lobby)).toEqual(['one', 'three'])

  await registry.connections.disconnect()
  await registry.enter(home)
  expect(await textsIn(lobby)).toEqual(['one', 'three'])
  chat.clearMessages(lobby)
  expect(await textsIn(lobby)).toEqual([])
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
  const log = (await chat.getMessages('server-root')).map(({ text }) => text)
  expect(log).toEqual(
    expect.arrayContaining(['Verbunden zu Server: "Home"', 'Verbunden zu Server: "Elsewhere"']),
  )
})

test('a message that could not be sent says so in its conversation', async () => {
  await expect(chat.sendMessage({ channelId: 'pm-uid-Eve', text: 'Hi' })).rejects.toThrow('nicht online')
  expect(await chat.getMessages('pm-uid-Eve')).toMatchObject([
    { text: 'Nachricht fehlgeschlagen: Privatchat-Partner ist nicht online', system: true, level: 'error' },
  ])
})

test('a private conversation stays whole when the partner becomes known', async () => {
  const [partner] = home.scene.addClients([{ nickname: 'Bob' }])
  const session = registry.connections.active()
  vi.spyOn(session, 'normalizePrivateChatChannelId').mockImplementationOnce((id) => id)
  await say('one', `pm-${partner}`)
  await say('two', `pm-${partner}`)
  expect(await textsIn(`pm-${partner}`)).toEqual(['one', 'two'])
})
