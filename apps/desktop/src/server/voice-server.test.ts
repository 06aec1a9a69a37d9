import { pmChannelIdFromUid } from '@brondal/shared/chat/conversation-id.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { CommandValues } from '../protocol/command.ts'
import { joinChannel } from './channels/join.ts'
import { moveChannels } from './channels/move.ts'
import { deleteChannelChatMessage, fetchChatHistory, sendChatMessage } from './chat/messages.ts'
import { sendPrivateChatStatus } from './chat/private-status.ts'
import { getDetailedUserInfo } from './info-panel/client-details.ts'
import { getUserInfo, refreshChannelInfo } from './info-panel/side-panel.ts'
import { editClientDescription } from './moderation/client-edit.ts'
import { banClient, kickClient } from './moderation/kick-ban.ts'
import { moveClient } from './moderation/move.ts'
import { setAway } from './own-client/away.ts'
import { getOwnClientSnapshot, setOwnNickname } from './own-client/own-client.ts'
import { pokeClient } from './pokes/pokes.ts'
import { editServer } from './server-edit/server-edit.ts'
import { openTestServer, type TestServer } from './testing.ts'

type Person = Awaited<ReturnType<typeof enter>>

const NICKNAME_IN_USE = 513
const CHANNELS = ['One', 'Two', 'Three', 'Four']

let server: TestServer
let channels: [one: string, two: string, three: string, four: string]
let ada: Person
let bob: Person

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  server = await openTestServer()
  const ids = server.scene.addChannels(CHANNELS.map((name) => ({ name })))
  channels = ids.map((id) => `ch-${id}`) as typeof channels
  ada = await enter('Ada')
  bob = await enter('Bob')
  await soon(() =>
    expect([ada.names(), bob.names()].map(peopleIn)).toEqual([
      ['Ada', 'Bob'],
      ['Ada', 'Bob'],
    ]),
  )
})

afterEach(async () => {
  await server.close()
  vi.restoreAllMocks()
})

async function enter(nickname: string) {
  const opened = await server.enter(nickname)
  const logged = (line: RegExp) => soon(() => expect(opened.log.join('\n')).toMatch(line))
  /** What people have said, as the pages hear it. */
  const heard = () => opened.sent('chat.messageAdded').filter(({ system }) => !system)
  return { ...opened, logged, heard, id: opened.service.ownClientId() }
}

const peopleIn = (names: string[]) => names.filter((name) => /^(Ada|Bob|Eve)$/.test(name)).sort()

/** The channel that a person's tree shows somebody in. */
const channelOf = ({ session }: Person, id: number) => getUserInfo(session, `u-${id}`)?.channelName

test('a channel with a password lets in who knows it', async () => {
  const [one, two] = channels
  const edit = (channelId: string, changes: CommandValues) =>
    ada.service.requireConnectedClient().execCommand('channeledit', { cid: channelId.slice(3), ...changes })
  await edit(one, { channel_password: 'secret' })
  await edit(two, { channel_flag_maxclients_unlimited: 0, channel_maxclients: 0 })

  await expect(joinChannel(bob.session, one, 'wrong')).rejects.toThrow('Channel-Passwort ist falsch')
  await expect(joinChannel(bob.session, two)).rejects.toThrow('Maximale Client-Anzahl im Channel erreicht')
  expect(channelOf(bob, bob.id)).toBe('Lobby')
  await joinChannel(bob.session, one, 'secret')
  expect(channelOf(bob, bob.id)).toBe('One')
  await ada.logged(/Bob.* wechselte von Channel Lobby nach One/)
  await soon(() => expect(channelOf(ada, bob.id)).toBe('One'))

  await ada.service.requireConnectedClient().execCommand('channeldelete', { cid: one.slice(3), force: 1 })
  await bob.logged(/"Ada" hat Sie aus dem Channel gekickt \(One\) \(Channel gelöscht\)/)
})

test('who is moved on in the middle of a join knows where they are', async () => {
  const [one, two] = channels
  await Promise.all([joinChannel(bob.session, one), moveClient(ada.session, bob.id, two)])
  await soon(() => expect(channelOf(bob, bob.id)).toBe(channelOf(ada, bob.id)))
})

test('channels move together and keep their order', async () => {
  const [one, two, three, four] = channels
  const order = ({ names }: Person) => names().filter((name) => CHANNELS.includes(name))
  // The channel above the target is one of those that move.
  await moveChannels(ada.session, { channelIds: [four, two], targetChannelId: three, mode: 'before' })
  await soon(() => expect(order(bob)).toEqual(['One', 'Four', 'Two', 'Three']))
  await moveChannels(ada.session, { channelIds: [three, two], targetChannelId: one, mode: 'child' })
  await soon(() => expect(order(bob)).toEqual(['One', 'Three', 'Two', 'Four']))
  await soon(() => expect(order(ada)).toEqual(order(bob)))
})

test('a kick and a ban are seen by both sides', async () => {
  await expect(kickClient(bob.session, ada.id, 5)).rejects.toThrow(
    'Keine Berechtigung, „Ada“ vom Server zu kicken.',
  )
  await kickClient(ada.session, bob.id, 5, 'Bed time')
  await ada.logged(/Bob.* wurde vom Server gekickt von .*Ada.*\. \(Bed time\)/)
  await bob.logged(/"Ada" hat Sie vom Server gekickt \(Bed time\)/)
  expect(bob.session.model.state).toBe('disconnected')

  const eve = await enter('Eve')
  await soon(() => expect(ada.names()).toContain('Eve'))
  await banClient(ada.session, eve.id, 'Spam')
  await ada.logged(/Eve.* wurde vom Server gebannt von .*Ada.*\. \(Spam\)/)
  await eve.logged(/"Ada" hat Sie vom Server gebannt \(Spam\)/)
  await expect(eve.connect(server.port)).rejects.toThrow('gebannt')
  await soon(() => expect(ada.names()).not.toContain('Eve'))
})

test('people write to each other, to their channel and to all', async () => {
  const conversations = ['server-root', `ch-${getOwnClientSnapshot(ada.session).channelId}`, `pm-${ada.id}`]
  for (const id of conversations) await sendChatMessage(bob.session, id, `Hi | in ${id}`)
  await soon(() => expect([ada.heard().length, bob.heard().length]).toEqual([3, 3]))
  const texts = conversations.map((id) => `Hi | in ${id}`)
  const [withAda, withBob] = [ada, bob].map(({ identity }) => pmChannelIdFromUid(identity.uniqueId))
  const [all, channel] = conversations as [string, string]
  expect(bob.heard()).toMatchObject(
    [all, channel, withAda].map((channelId, index) => ({ channelId, text: texts[index], own: true })),
  )
  expect(ada.heard()).toMatchObject(
    [all, channel, withBob].map((channelId, index) => ({
      channelId,
      text: texts[index],
      own: false,
      author: 'Bob',
    })),
  )

  // With the server's time, the line goes that was meant.
  await sendChatMessage(bob.session, channel, 'later')
  await soon(() => expect(ada.heard()).toHaveLength(4))
  await deleteChannelChatMessage(ada.session, channel, ada.heard()[1]!.timestamp)
  expect(await fetchChatHistory(ada.session, channel)).toMatchObject([{ author: 'Bob', text: 'later' }])
  expect(await fetchChatHistory(ada.session, 'server-root')).toHaveLength(1)

  await sendPrivateChatStatus(bob.session, withAda!, 'composing')
  await soon(() =>
    expect(ada.sent('connection.privateChatStatusChanged')).toMatchObject([
      { nickname: 'Bob', status: 'composing' },
    ]),
  )
})

test('a poke, a new name and an absence reach the others', async () => {
  await pokeClient(ada.session, bob.id, 'Tea?')
  await ada.logged(/Sie haben .*Bob.* angestupst: Tea\?/)
  await bob.logged(/Ada.* stupst Sie an: Tea\?/)

  await expect(setOwnNickname(ada.session, 'Bob')).rejects.toMatchObject({ id: NICKNAME_IN_USE })
  await setOwnNickname(ada.session, 'Eve')
  await setAway(ada.session, true, 'Tea time')
  await soon(() => expect(bob.names()).toContain('Eve (Tea time)'))
})

test('details come from the server', async () => {
  await editClientDescription(ada.session, bob.id, 'Gardener')
  expect(await getDetailedUserInfo(ada.session, `u-${bob.id}`)).toMatchObject({
    nickname: 'Bob',
    description: 'Gardener',
    ping: expect.any(Number),
    onlineSince: expect.stringMatching(/^0 Tage/),
  })
  const { channelId } = getOwnClientSnapshot(ada.session)
  expect(await refreshChannelInfo(bob.session, `ch-${channelId}`)).toMatchObject({
    name: 'Lobby',
    currentClients: 2,
    properties: ['Standard', 'Permanent', 'Verschlüsselt'],
    description: expect.stringContaining('Welcome!'),
  })
  server.scene.addClients([{ nickname: 'Eve' }])
  expect(await ada.service.refreshServerInfo()).toMatchObject({ currentClients: 3 })
  await editServer(ada.session, { virtualserver_name: 'Home & Garden' })
  await soon(() => expect(bob.service.getServerInfo()).toMatchObject({ name: 'Home & Garden' }))
  await expect(editServer(bob.session, { virtualserver_name: 'Mine' })).rejects.toThrow(
    'Serveredit fehlgeschlagen (2568)',
  )
})
