import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { IncomingText } from '../session/operations.ts'
import { openTestSession } from '../session/test-session.ts'

type Person = Awaited<ReturnType<typeof enter>>

const CHANNELS = ['One', 'Two', 'Three', 'Four']

let server: VoiceServer
let channels: [one: string, two: string, three: string, four: string]
let ada: Person
let bob: Person

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  server = await startVoiceServer({ name: 'Home' })
  const ids = server.scene.addChannels(CHANNELS.map((name) => ({ name })))
  channels = ids.map((id) => `ch-${id}`) as typeof channels
  // Whoever comes first may do everything.
  ada = await enter('Ada')
  bob = await enter('Bob')
  await vi.waitFor(() =>
    expect([ada.names(), bob.names()].map(peopleIn)).toEqual([
      ['Ada', 'Bob'],
      ['Ada', 'Bob'],
    ]),
  )
})

afterEach(async () => {
  await Promise.all([ada, bob].map(({ service }) => service.shutdown()))
  await server.close()
  vi.restoreAllMocks()
})

async function enter(nickname: string) {
  const session = openTestSession(nickname)
  const messages: IncomingText[] = []
  session.service.onIncomingText((message) => messages.push(message))
  await session.connect(server.port)
  const logged = (line: RegExp) => vi.waitFor(() => expect(session.log.join('\n')).toMatch(line))
  return { ...session, messages, logged, id: session.service.ownClientId() }
}

const peopleIn = (names: string[]) => names.filter((name) => /^(Ada|Bob|Eve)$/.test(name)).sort()

/** The channel that a person's tree shows somebody in. */
const channelOf = ({ service }: Person, id: number) => service.getUserInfo(`u-${id}`)?.channelName

test('a channel with a password lets in who knows it', async () => {
  const [one, two] = channels
  const edit = (channelId: string, changes: string) =>
    ada.service.requireConnectedClient().execCommand(`channeledit cid=${channelId.slice(3)} ${changes}`)
  await edit(one, 'channel_password=secret')
  await edit(two, 'channel_flag_maxclients_unlimited=0 channel_maxclients=0')

  await expect(bob.service.joinChannel(one, 'wrong')).rejects.toThrow('Channel-Passwort ist falsch')
  await expect(bob.service.joinChannel(two)).rejects.toThrow('Maximale Client-Anzahl im Channel erreicht')
  expect(channelOf(bob, bob.id)).toBe('Lobby')
  await bob.service.joinChannel(one, 'secret')
  expect(channelOf(bob, bob.id)).toBe('One')
  await ada.logged(/Bob.* wechselte von Channel Lobby nach One/)
  expect(channelOf(ada, bob.id)).toBe('One')
})

test('who is moved on in the middle of a join knows where they are', async () => {
  const [one, two] = channels
  await Promise.all([bob.service.joinChannel(one), ada.service.moveClient(bob.id, two)])
  await vi.waitFor(() => expect(channelOf(bob, bob.id)).toBe(channelOf(ada, bob.id)))
})

test('channels move together and keep their order', async () => {
  const [one, two, three, four] = channels
  const order = ({ names }: Person) => names().filter((name) => CHANNELS.includes(name))
  // The channel above the target is one of those that move.
  await ada.service.moveChannels({ channelIds: [four, two], targetChannelId: three, mode: 'before' })
  await vi.waitFor(() => expect(order(bob)).toEqual(['One', 'Four', 'Two', 'Three']))
  await ada.service.moveChannels({ channelIds: [three, two], targetChannelId: one, mode: 'child' })
  await vi.waitFor(() => expect(order(bob)).toEqual(['One', 'Three', 'Two', 'Four']))
  await vi.waitFor(() => expect(order(ada)).toEqual(order(bob)))
})

test('a kick and a ban are seen by both sides', async () => {
  await expect(bob.service.kickClient(ada.id, 5)).rejects.toThrow(
    'Keine Berechtigung, „Ada“ vom Server zu kicken.',
  )
  await ada.service.kickClient(bob.id, 5, 'Bed time')
  await ada.logged(/Bob.* wurde vom Server gekickt von .*Ada.*\. \(Bed time\)/)
  await bob.logged(/"Ada" hat Sie vom Server gekickt \(Bed time\)/)
  expect(bob.service.getState()).toBe('disconnected')

  const eve = await enter('Eve')
  await vi.waitFor(() => expect(ada.names()).toContain('Eve'))
  await ada.service.banClient(eve.id, 'Spam')
  await ada.logged(/Eve.* wurde vom Server gebannt von .*Ada.*\. \(Spam\)/)
  await eve.logged(/"Ada" hat Sie vom Server gebannt \(Spam\)/)
  await expect(eve.connect(server.port)).rejects.toThrow('banned')
  expect(ada.names()).not.toContain('Eve')
})

test('people write to each other, to their channel and to all', async () => {
  const conversations = ['server-root', `ch-${ada.service.getOwnClientSnapshot().channelId}`, `pm-${ada.id}`]
  for (const id of conversations) await bob.service.sendChatMessage(id, `Hi | in ${id}`)
  await vi.waitFor(() => expect([ada.messages.length, bob.messages.length]).toEqual([3, 3]))
  const texts = conversations.map((id) => `Hi | in ${id}`)
  const [withAda, withBob] = [ada, bob].map(({ id }) => ada.service.normalizePrivateChatChannelId(`pm-${id}`))
  const [all, channel] = conversations as [string, string]
  expect(bob.messages).toMatchObject(
    [all, channel, withAda].map((channelId, index) => ({ channelId, text: texts[index], own: true })),
  )
  expect(ada.messages).toMatchObject(
    [all, channel, withBob].map((channelId, index) => ({
      channelId,
      text: texts[index],
      own: false,
      author: 'Bob',
    })),
  )

  // With the server's time, the line goes that was meant.
  await bob.service.sendChatMessage(channel, 'later')
  await vi.waitFor(() => expect(ada.messages).toHaveLength(4))
  await ada.service.deleteChannelChatMessage(channel, ada.messages[1]!.timestamp!)
  expect(await ada.service.fetchChatHistory(channel)).toMatchObject([{ author: 'Bob', text: 'later' }])
  expect(await ada.service.fetchChatHistory('server-root')).toHaveLength(1)

  await bob.service.sendPrivateChatStatus(withAda!, 'composing')
  await vi.waitFor(() =>
    expect(ada.sent('connection.privateChatStatusChanged')).toMatchObject([
      { nickname: 'Bob', status: 'composing' },
    ]),
  )
})

test('a poke, a new name and an absence reach the others', async () => {
  await ada.service.pokeClient(bob.id, 'Tea?')
  await ada.logged(/Sie haben .*Bob.* angestupst: Tea\?/)
  await bob.logged(/Ada.* stupst Sie an: Tea\?/)

  await expect(ada.service.setOwnNickname('Bob')).rejects.toThrow('already in use')
  await ada.service.setOwnNickname('Eve')
  await ada.service.setAway(true, 'Tea time')
  await vi.waitFor(() => expect(bob.names()).toContain('Eve (Tea time)'))
})

test('details come from the server', async () => {
  await ada.service.editClientDescription(bob.id, 'Gardener')
  expect(await ada.service.getDetailedUserInfo(`u-${bob.id}`)).toMatchObject({
    nickname: 'Bob',
    description: 'Gardener',
    ping: expect.any(Number),
    onlineSince: expect.stringMatching(/^0 Tage/),
  })
  const { channelId } = ada.service.getOwnClientSnapshot()
  expect(await bob.service.refreshChannelInfo(`ch-${channelId}`)).toMatchObject({
    name: 'Lobby',
    currentClients: 2,
    properties: ['Standard', 'Permanent', 'Verschlüsselt'],
    description: expect.stringContaining('Welcome!'),
  })
  await ada.service.editServer({ virtualserver_name: 'Home & Garden' })
  await vi.waitFor(() => expect(bob.service.getServerInfo()).toMatchObject({ name: 'Home & Garden' }))
  await expect(bob.service.editServer({ virtualserver_name: 'Mine' })).rejects.toThrow(
    'Serveredit fehlgeschlagen (2568)',
  )
})
