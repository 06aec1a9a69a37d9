import { expect, onTestFinished, test, vi } from 'vitest'
import type { TestClient } from '../testing/test-client.ts'
import { serverWith } from '../testing/test-server.ts'

const LOBBY = 2
const nameOf = (channel: Record<string, string>) => channel.channel_name
const channels = async (client: TestClient) => (await client.ask('channellist')).map(nameOf)

test('a temporary channel takes its maker in, obeys them, and goes when they go', async () => {
  const { clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  await ada.ask('serveredit', { virtualserver_channel_temp_delete_delay_default: 0 })
  await eve.ask('channelcreate', { channel_name: 'Tent', channel_password: 'secret' })
  const cid = (await eve.ask('whoami'))[0]!.client_channel_id!
  expect((await ada.hears('notifychannelcreated'))[0]).toMatchObject({ cid, channel_flag_password: '1' })
  await eve.ask('channeledit', { cid, channel_name: 'Big tent' })
  await expect(eve.ask('channeledit', { cid, channel_flag_permanent: 1 })).rejects.toThrow('2568')
  await expect(eve.ask('channeledit', { cid: LOBBY, channel_name: 'Mine' })).rejects.toThrow('2568')

  await eve.ask('clientmove', { clid: eve.id, cid: LOBBY })
  expect((await ada.hears('notifychanneldeleted'))[0]).toMatchObject({ cid })
  expect(await channels(ada)).not.toContain('Big tent')
})

test('what a new channel gets anyway needs no right, and what does not fit is refused by its name', async () => {
  const { clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  const [first, last] = (await ada.ask('channellist'))
    .filter(({ cpid }) => cpid === '0')
    .map(({ cid }) => cid!)
    .filter((_, position, { length }) => position === 0 || position === length - 1)
  const usual = {
    channel_flag_permanent: 0,
    channel_flag_semi_permanent: 0,
    channel_order: last!,
    channel_needed_talk_power: 0,
    channel_codec: 4,
    channel_codec_quality: 6,
    channel_delete_delay: 60,
    channel_codec_is_unencrypted: 1,
    channel_flag_maxclients_unlimited: 1,
    channel_maxclients: -1,
    channel_flag_maxfamilyclients_inherited: 1,
    channel_flag_maxfamilyclients_unlimited: 0,
    channel_maxfamilyclients: -1,
  }
  const create = (values: object) => eve.ask('channelcreate', { ...usual, channel_name: 'Hut', ...values })
  await expect(create({ channel_order: first! })).rejects.toThrow('2568')
  await expect(create({ channel_description: 'x'.repeat(9000) })).rejects.toThrow('channel_description=8192')
  await create({ channel_name: 'Tent' })
  expect((await ada.hears('notifychannelcreated'))[0]).toMatchObject({ channel_order: last })
})

test('a delete delay lasts as long as it says', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const { clients } = await serverWith(['Ada'])
  const [ada] = clients
  await ada.ask('channelcreate', { channel_name: 'Summer', channel_delete_delay: 30 * 24 * 3600 })
  await ada.ask('channelcreate', { channel_name: 'Moment', channel_delete_delay: 1 })
  await ada.ask('clientmove', { clid: ada.id, cid: LOBBY })
  expect(await channels(ada)).toEqual(expect.arrayContaining(['Summer', 'Moment']))
  vi.advanceTimersByTime(1000)
  await ada.hears('notifychanneldeleted')
  expect(await channels(ada)).toContain('Summer')
  expect(await channels(ada)).not.toContain('Moment')
})

test('a channel that becomes temporary stays for a while, and as long as anything lies below it', async () => {
  const { server, clients } = await serverWith(['Ada'])
  const [ada] = clients
  const [house, hut] = server.scene.addChannels([{ name: 'House' }, { name: 'Hut' }]) as [number, number]
  const [room] = server.scene.addChannels([{ name: 'Room', parentId: house }]) as [number]
  await ada.ask('channeledit', { cid: hut, channel_flag_permanent: 0 })
  expect((await ada.hears('notifychanneledited'))[0]).toMatchObject({ channel_delete_delay: '60' })
  await ada.ask('channeledit', { cid: house, channel_flag_permanent: 0, channel_delete_delay: 0 })
  expect(await channels(ada)).toEqual(expect.arrayContaining(['House', 'Room', 'Hut']))

  await ada.ask('channeldelete', { cid: room })
  await ada.hears('notifychanneldeleted')
  expect((await ada.hears('notifychanneldeleted'))[0]).toMatchObject({ cid: `${house}` })
  expect(await channels(ada)).toContain('Hut')
})

test('a channel goes with all below it, and its people go to the lobby', async () => {
  const { server, clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  const [house] = server.scene.addChannels([{ name: 'House' }]) as [number]
  const [room] = server.scene.addChannels([{ name: 'Room', parentId: house }]) as [number]
  await eve.ask('clientmove', { clid: eve.id, cid: room })
  await expect(eve.ask('channeldelete', { cid: house, force: 1 })).rejects.toThrow('2568')
  await expect(ada.ask('channeldelete', { cid: house })).rejects.toThrow('771')
  await expect(ada.ask('channelmove', { cid: house, cpid: room, order: 0 })).rejects.toThrow('1538')
  await ada.ask('channeldelete', { cid: house, force: 1 })
  expect((await eve.ask('whoami'))[0]).toMatchObject({ client_channel_id: `${LOBBY}` })
  expect((await ada.hears('notifychanneldeleted'))[0]).toMatchObject({ cid: `${room}` })
  expect((await ada.hears('notifychanneldeleted'))[0]).toMatchObject({ cid: `${house}` })
  await expect(ada.ask('channeldelete', { cid: LOBBY, force: 1 })).rejects.toThrow('772')
})

test('channels nest only so deep', async () => {
  const { server, clients } = await serverWith(['Ada'])
  const [ada] = clients
  const nest = (levels: number) => {
    let parentId = 0
    return Array.from({ length: levels }, (_, level) => {
      parentId = server.scene.addChannels([{ name: `Level ${level} of ${levels}`, parentId }])[0]!
      return parentId
    })
  }
  const [deep, shallow] = [nest(49), nest(2)]
  await expect(ada.ask('channelmove', { cid: shallow[0]!, cpid: deep.at(-1)! })).rejects.toThrow('1538')
  await ada.ask('channelmove', { cid: shallow[1]!, cpid: deep.at(-1)! })
  await expect(ada.ask('channelcreate', { channel_name: 'Cellar', cpid: shallow[1]! })).rejects.toThrow(
    '1538',
  )
})

test('the maker of a channel rules there, and nowhere else', async () => {
  const { clients } = await serverWith(['Ada', 'Eve', 'Bob'])
  const [ada, eve, bob] = clients
  await eve.ask('channelcreate', { channel_name: 'Tent' })
  const cid = (await eve.ask('whoami'))[0]!.client_channel_id!
  for (const permsid of ['i_client_ban_power', 'b_client_ban_create', 'b_client_server_textmessage_send']) {
    for (const permvalue of [1, -1, 0]) {
      await expect(eve.ask('channeladdperm', { cid, permsid, permvalue })).rejects.toThrow('2568')
    }
  }
  await eve.ask('channeladdperm', { cid, permsid: 'i_channel_needed_join_power', permvalue: 10 })
  await expect(bob.ask('clientmove', { clid: bob.id, cid })).rejects.toThrow('2568')

  const kick = { clid: bob.id, reasonid: 4, reasonmsg: '' }
  await ada.ask('clientmove', { clid: bob.id, cid: 4 })
  await expect(eve.ask('clientkick', kick)).rejects.toThrow('2568')
  await ada.ask('clientmove', { clid: bob.id, cid })
  await eve.ask('clientkick', kick)
  expect((await bob.ask('whoami')).at(-1)).toMatchObject({ client_channel_id: `${LOBBY}` })

  // She takes away no more than she could ask for.
  const power = { cid, permsid: 'i_channel_needed_join_power' }
  await eve.ask('channeldelperm', power)
  await ada.ask('channeladdperm', { ...power, permvalue: 75 })
  await expect(eve.ask('channeldelperm', power)).rejects.toThrow('2568')
})

const limitsOfChannels = [
  { permsid: 'i_client_max_temporary_channels', tooStrict: 1, enough: 2 },
  { permsid: 'i_client_max_channels', tooStrict: 1, enough: 2 },
  { permsid: 'i_channel_max_depth', tooStrict: 0, enough: 1 },
  { permsid: 'i_channel_min_depth', tooStrict: 2, enough: 1 },
]
test.each(limitsOfChannels)(
  '$permsid holds for who makes channels',
  async ({ permsid, tooStrict, enough }) => {
    const { clients } = await serverWith(['Ada', 'Eve'])
    const [ada, eve] = clients
    await eve.ask('channelcreate', { channel_name: 'Tent' })
    const cpid = (await eve.ask('whoami'))[0]!.client_channel_id!
    const limit = (permvalue: number) => ada.ask('servergroupaddperm', { sgid: 3, permsid, permvalue })
    const create = () => eve.ask('channelcreate', { channel_name: 'Corner', cpid })
    await limit(tooStrict)
    await expect(create()).rejects.toThrow('2568')
    await limit(enough)
    await create()
  },
)

test('new channels get no more than their makers may give, and a password where they have to', async () => {
  const { clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  const guests = (permsid: string, permvalue: number) =>
    ada.ask('servergroupaddperm', { sgid: 3, permsid, permvalue })
  await guests('b_channel_modify_temp_delete_delay', 1)
  await guests('i_channel_create_modify_with_codec_maxquality', 4)
  await guests('i_channel_create_modify_with_temp_delete_delay', 30)
  let count = 0
  const create = (row: Record<string, string | number>) => {
    count += 1
    return eve.ask('channelcreate', { channel_name: `Tent ${count}`, ...row })
  }
  await expect(create({ channel_codec_quality: 5 })).rejects.toThrow('2568')
  await expect(create({ channel_delete_delay: 31 })).rejects.toThrow('2568')
  await create({})
  const cid = (await eve.ask('whoami'))[0]!.client_channel_id!
  const tent = (await ada.ask('channelinfo', { cid })).at(-1)
  expect(tent).toMatchObject({ channel_codec_quality: '4', channel_delete_delay: '30' })

  await guests('b_channel_create_modify_with_force_password', 1)
  await expect(create({})).rejects.toThrow('774')
  await create({ channel_password: 'secret' })
  const own = (await eve.ask('whoami'))[0]!.client_channel_id!
  await expect(eve.ask('channeledit', { cid: own, channel_flag_password: 0 })).rejects.toThrow('774')
  await eve.ask('channeledit', { cid: own, channel_topic: 'Tea' })
})

test('people follow as many channels as they may', async () => {
  const { clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  await ada.ask('servergroupaddperm', {
    sgid: 3,
    permsid: 'i_client_max_channel_subscriptions',
    permvalue: 2,
  })
  await eve.ask('channelsubscribe', { cid: 3 })
  await eve.ask('channelsubscribeall')
  const followed = eve.heard
    .filter(({ name }) => name === 'notifychannelsubscribed')
    .flatMap(({ rows }) => rows)
  expect(followed).toHaveLength(2)
  await expect(eve.ask('channelsubscribe', { cid: 5 })).rejects.toThrow('2568')
})

test('who has to stay leaves no channel alone, and others may take them along', async () => {
  const { clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  await ada.ask('channeladdperm', { cid: LOBBY, permsid: 'b_client_is_sticky', permvalue: 1 })
  await expect(eve.ask('clientmove', { clid: eve.id, cid: 4 })).rejects.toThrow('778')
  await expect(eve.ask('channelcreate', { channel_name: 'Tent' })).rejects.toThrow('778')
  await ada.ask('clientmove', { clid: eve.id, cid: 4 })
  await eve.ask('clientmove', { clid: eve.id, cid: LOBBY })
})

test('who does nothing for longer than they may has to go', async () => {
  const { clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  const limit = { sgid: 3, permsid: 'i_client_max_idletime', permvalue: 1, permnegated: 0, permskip: 0 }
  await ada.ask('servergroupaddperm', limit)
  expect((await eve.hears('notifyclientleftview'))[0]).toMatchObject({ reasonmsg: 'idle for too long' })
  await ada.ask('whoami')
})

test('who writes and leaves at once is read to the last word', async () => {
  const { clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  const texts = Array.from({ length: 25 }, (_, position) => `${position}`)
  for (const msg of texts) eve.connection.send_command('sendtextmessage', [{ targetmode: 3, msg }], [])
  await eve.leave('good night')
  expect((await ada.hears('notifyclientleftview'))[0]).toMatchObject({ reasonmsg: 'good night' })
  const messages = ada.heard.filter(({ name }) => name === 'notifytextmessage')
  expect(messages.map(({ rows }) => rows[0]!.msg)).toEqual(texts)
})

test('a conversation is kept for those who may follow it, and loses the message that is meant', async () => {
  const { server, clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  const [cid] = server.scene.addChannels([{ name: 'Den' }]) as [number]
  await ada.ask('channeledit', { cid, channel_password: 'secret' })
  for (const msg of ['one', 'two', 'three'])
    await ada.ask('sendtextmessage', { targetmode: 2, target: cid, msg })
  await expect(eve.ask('conversationhistory', { cid })).rejects.toThrow('781')
  expect(eve.heard.some(({ name }) => name === 'notifytextmessage')).toBe(false)

  const [, two] = await ada.ask('conversationhistory', { cid, message_count: 80 })
  const upToTwo = { cid, timestamp_begin: 0, timestamp_end: two!.timestamp!, limit: 1 }
  await expect(eve.ask('conversationmessagedelete', { ...upToTwo, cpw: 'secret' })).rejects.toThrow('2568')
  await ada.ask('conversationmessagedelete', upToTwo)
  expect((await ada.ask('conversationhistory', { cid })).map(({ msg }) => msg)).toEqual(['one', 'three'])
})

test('a clock that is set changes nothing about how long people are there', async () => {
  const { clients } = await serverWith(['Ada'])
  const [ada] = clients
  onTestFinished(() => void vi.useRealTimers())
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 3_600_000 })
  await ada.ask('getconnectioninfo', { clid: ada.id })
  const [info] = await ada.hears('notifyconnectioninfo')
  for (const key of ['connection_connected_time', 'connection_idle_time'])
    expect(info?.[key]).toMatch(/^\d{1,5}$/)
})

test('a clock that was ahead once does not freeze the times of later lines', async () => {
  const { clients } = await serverWith(['Ada'])
  const [ada] = clients
  const say = (msg: string) => ada.ask('sendtextmessage', { targetmode: 2, target: LOBBY, msg })
  onTestFinished(() => void vi.useRealTimers())
  const now = Date.now()
  vi.useFakeTimers({ toFake: ['Date'], now: now + 30 * 86_400_000 })
  for (const msg of ['one', 'two']) await say(msg)
  vi.setSystemTime(now)
  await say('three')
  vi.setSystemTime(now + 5000)
  await say('four')
  const lines = await ada.ask('conversationhistory', { cid: LOBBY })
  expect(lines.map(({ msg }) => msg)).toEqual(['one', 'two', 'three', 'four'])
  const times = lines.map(({ timestamp }) => Number(timestamp) - now)
  expect([times.slice(2), times.toSorted((a, b) => a - b)]).toEqual([[0, 5000], times])
})
