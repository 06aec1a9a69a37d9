import { expect, test } from 'vitest'
import { startVoiceServer } from './server.ts'
import { connectTestClient, databaseIdOf, newIdentity, type TestClient } from './testing/test-client.ts'
import { serverWith, temporaryFolder } from './testing/test-server.ts'

const PASSWORD = 'open sesame'
const kick = (client: TestClient, target: TestClient) =>
  client.ask('clientkick', { clid: target.id, reasonid: 4, reasonmsg: 'Calm down' })

test('an evening of running a server, which is there the next day', async () => {
  const folder = await temporaryFolder()
  const [adaKey, bertKey, caraKey, doraKey] = [newIdentity(), newIdentity(), newIdentity(), newIdentity()]
  const open = (password?: string) => startVoiceServer({ folder, password })
  const init = { client_server_password: PASSWORD }
  let server = await open(PASSWORD)
  let ada = await connectTestClient(server.port, 'Ada', { identity: adaKey, init })
  let bert = await connectTestClient(server.port, 'Bert', { identity: bertKey, init })
  let cara = await connectTestClient(server.port, 'Cara', { identity: caraKey, init })
  const [den] = server.scene.addChannels([{ name: 'Den' }]) as [number]

  // A group with an icon and the power to kick.
  await ada.ask('servergroupadd', { name: 'Moderation', type: 1 })
  const { sgid } = (await ada.ask('servergrouplist')).find(({ name }) => name === 'Moderation')!
  const right = { permsid: 'i_client_kick_from_channel_power', permnegated: 0, permskip: 0 }
  await ada.ask('servergroupaddperm', { sgid: sgid!, ...right, permsid: 'i_icon_id', permvalue: -5 })
  await ada.ask('servergroupaddperm', { sgid: sgid!, ...right, permvalue: 50 })
  await ada.ask('servergroupaddclient', { sgid: sgid!, cldbid: await databaseIdOf(bert) })
  expect(await bert.hears('notifyservergroupclientadded')).toMatchObject([{ clid: `${bert.id}`, sgid }])
  expect((await bert.ask('servergrouplist')).at(-1)).toMatchObject({
    name: 'Moderation',
    iconid: '4294967291',
  })

  for (const client of [ada, cara]) await client.ask('clientmove', { clid: client.id, cid: den })
  await kick(bert, cara)
  await expect(kick(bert, ada)).rejects.toThrow('2568')
  const administrators = { sgid: 1, cldbid: await databaseIdOf(bert) }
  await expect(bert.ask('servergroupaddclient', administrators)).rejects.toThrow('2568')

  await server.close()
  server = await open()
  ada = await connectTestClient(server.port, 'Ada', { identity: adaKey, init })
  bert = await connectTestClient(server.port, 'Bert', { identity: bertKey, init })
  cara = await connectTestClient(server.port, 'Cara', { identity: caraKey, init })
  await cara.ask('clientmove', { clid: cara.id, cid: den })
  await kick(bert, cara)
  await ada.ask('servergroupdelperm', { sgid: sgid!, permsid: right.permsid })
  await cara.ask('clientmove', { clid: cara.id, cid: den })
  await expect(kick(bert, cara)).rejects.toThrow('2568')

  // Cara has to go, and her next attempt stands under the ban.
  await ada.ask('banadd', { name: 'cara', banreason: 'Enough', time: 0 })
  await cara.ended
  await expect(connectTestClient(server.port, 'Cara', { init })).rejects.toThrow('3329')
  const [ban] = await ada.ask('banlist')
  expect(ban).toMatchObject({ name: 'cara', reason: 'Enough', invokername: 'Ada', duration: '0' })
  const attempts = await ada.ask('bantriggerlist', { banid: ban!.banid!, offset: 0, limit: 100 })
  expect(attempts).toMatchObject([{ client_nickname: 'Cara', connection_client_ip: '127.0.0.1' }])

  // Dora has been here before. She comes back for an evening, with a key.
  const before = await connectTestClient(server.port, 'Dora', { identity: doraKey, init })
  const uid = (await before.ask('whoami'))[0]!.client_unique_identifier!
  await before.leave()
  await ada.ask('messageadd', { cluid: uid, subject: 'Tonight', message: 'Bring cake' })
  await ada.ask('servertemppasswordadd', {
    pw: 'evening',
    desc: 'Party',
    duration: 3600,
    tcid: den,
    tcpw: '',
  })
  const [{ token } = { token: '' }] = await ada.ask('tokenadd', { tokentype: 0, tokenid1: 2, tokenid2: 0 })
  const dora = await connectTestClient(server.port, 'Dora', {
    identity: doraKey,
    init: { client_server_password: 'evening' },
  })
  expect((await dora.ask('whoami'))[0]).toMatchObject({ client_channel_id: `${den}` })
  await dora.ask('tokenuse', { token: token! })
  expect((await dora.ask('clientinfo', { clid: dora.id }))[0]).toMatchObject({ client_servergroups: '2' })
  await expect(dora.ask('tokenuse', { token: token! })).rejects.toThrow('3840')
  const [{ msgid } = { msgid: '' }] = await dora.ask('messagelist')
  expect(await dora.ask('messageget', { msgid: msgid! })).toMatchObject([{ message: 'Bring cake' }])
  await dora.ask('messageupdateflag', { msgid: msgid!, flag: 1 })
  expect(await dora.ask('messagelist')).toMatchObject([{ subject: 'Tonight', flag_read: '1' }])

  const events = await ada.ask('logquery', { limit: 1000, instance: 0 })
  const told = events.reverse().map(({ action, invoker_nickname }) => `${invoker_nickname}: ${action}`)
  expect(told.filter((line) => !/connected$/.test(line))).toEqual([
    ': server started',
    'Ada: group created',
    'Ada: permission set',
    'Ada: permission set',
    'Ada: group member added',
    'Bert: client kicked from channel',
    ': server stopped',
    ': server started',
    'Bert: client kicked from channel',
    'Ada: permission removed',
    'Ada: ban added',
    'Ada: client banned',
    'Cara: banned client refused',
    'Ada: offline message sent',
    'Ada: temporary password created',
    'Ada: privilege key created',
    'Dora: temporary password used',
    'Dora: privilege key used',
    'Dora: offline message read',
  ])
  await server.close()
})

test('a text that does not fit is refused, and a server keeps its name', async () => {
  const { clients } = await serverWith(['Ada'])
  const edit = (row: Record<string, string>) => clients[0].ask('serveredit', row)
  const long = 'x'.repeat(1025)
  await expect(edit({ virtualserver_welcomemessage: long })).rejects.toThrow(
    '1541 invalid parameter size virtualserver_welcomemessage=1024',
  )
  await expect(edit({ virtualserver_name: ' ' })).rejects.toThrow('1538 invalid parameter virtualserver_name')
  await edit({ virtualserver_welcomemessage: long.slice(1) })
})

test('voice is encrypted in every channel, and nobody reads or chooses anything else', async () => {
  const { clients } = await serverWith(['Ada'])
  const [ada] = clients
  await ada.ask('channelcreate', { channel_name: 'Hut', channel_codec_is_unencrypted: 1 })
  expect((await ada.hears('notifychannelcreated'))[0]).toMatchObject({ channel_codec_is_unencrypted: '0' })
  const choose = (mode: number) => ada.ask('serveredit', { virtualserver_codec_encryption_mode: mode })
  await expect(choose(1)).rejects.toThrow('5307')
})

test('a closed server tells people why, and keeps those who can open it', async () => {
  const { server, clients } = await serverWith(['Ada'])
  const [ada] = clients
  await ada.ask('serveredit', {
    virtualserver_hostmessage: 'Back at nine',
    virtualserver_hostmessage_mode: 3,
  })
  const bert = await connectTestClient(server.port, 'Bert')
  expect((await bert.hears('notifyclientleftview'))[0]).toMatchObject({
    reasonid: '5',
    reasonmsg: 'Back at nine',
  })
  expect((await ada.hears('notifyclientleftview'))[0]).not.toHaveProperty('reasonmsg')
  await bert.ended
  await ada.ask('serveredit', { virtualserver_hostmessage_mode: 1 })
  await (await connectTestClient(server.port, 'Bert')).ask('whoami')
})

test('people are priority speakers for as long as they have the right', async () => {
  const { clients } = await serverWith(['Ada', 'Bert'])
  const [ada, bert] = clients
  const right = { cldbid: await databaseIdOf(bert), permsid: 'b_client_is_priority_speaker' }
  for (const [command, flag] of [
    ['clientaddperm', '1'],
    ['clientdelperm', '0'],
  ] as const) {
    await ada.ask(command, { ...right, permvalue: 1 })
    expect(await ada.hears('notifyclientupdated')).toMatchObject([{ client_is_priority_speaker: flag }])
  }
})
