import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test } from 'vitest'
import { openEars } from '../music/testing/ears.ts'
import { botOf, serverWithBot, serveWeb } from '../music/testing/music-server.ts'
import { mp3Of } from '../studio/testing/mp3.ts'
import { connectTestClient, databaseIdOf, type TestClient } from '../testing/test-client.ts'

const LOBBY = 2
const STOP = 0
const PLAY = 1
const PAUSE = 2
const NEXT = 3
const PREVIOUS = 4
const FORWARD = 5

/** The machine may have other work. */
const playerOf = async (client: TestClient, { bot_id }: { bot_id: string }) =>
  (await client.ask('musicbotplayerinfo', { bot_id })).find((row) => row.bot_id)!

test('whoever is with the bot hears what it plays, and nobody else does', async () => {
  const { clients, bot } = await serverWithBot(['Ada', 'Bert', 'Cara'], 2)
  const [ada, bert, cara] = clients
  const ears = [await openEars(ada!), await openEars(bert!)]
  const act = (action: number) => bert!.ask('musicbotplayeraction', { bot_id: bot.bot_id, action })
  await act(PLAY)
  for (const ear of ears) await soon(() => expect(ear.loudness()).toBeGreaterThan(0.1))
  expect(ears[0]!.codec()).toBe(5)
  expect(await playerOf(ada!, bot)).toMatchObject({ player_state: '2', song_title: 'Ode to Joy' })

  await bert!.ask('clientedit', { clid: bot.clid, player_volume: '0.05' })
  for (const ear of ears) await soon(() => expect(ear.loudness()).toBeLessThan(0.05))
  expect(ears[0]!.loudness()).toBeGreaterThan(0)

  await act(PAUSE)
  for (const ear of ears) await soon(() => expect(ear.loudness()).toBe(0))
  expect(Number((await playerOf(ada!, bot)).player_replay_index)).toBeGreaterThan(0)
  expect(cara!.voices).toEqual([])
})

test('people skip and seek, and everybody sees it', async () => {
  const tones = [1000, 2000, 3000].map((hertz) => ({ hertz, ms: 20_000 }))
  const web = await serveWeb((_, response) => response.end(mp3Of(tones)))
  const { clients, bot } = await serverWithBot(['Ada'], 1)
  const [ada] = clients as [TestClient]
  const { bot_id, playlist_id } = bot
  const act = (action: number, units = 0) => ada.ask('musicbotplayeraction', { bot_id, action, units })
  await ada.ask('playlistsongadd', { playlist_id, url: `${web}/tones.mp3`, type: 'url' })
  const ear = await openEars(ada)

  await act(PREVIOUS)
  await act(PLAY)
  await soon(() => expect(ear.hertz()).toBe(1000))
  expect(await playerOf(ada, bot)).toMatchObject({ song_title: 'tones', player_seekable: '1' })
  await act(FORWARD, 45_000)
  await soon(() => expect(ear.hertz()).toBe(3000))
  expect(Number((await playerOf(ada, bot)).player_replay_index)).toBeGreaterThanOrEqual(45_000)
  // Beyond the end comes the next song.
  await act(FORWARD, 45_000)
  await soon(async () => expect((await playerOf(ada, bot)).song_title).toBe('Ode to Joy'))
  await act(NEXT)
  expect((await playerOf(ada, bot)).song_title).toBe('Greensleeves')
  await act(STOP)
  expect(await playerOf(ada, bot)).toMatchObject({ player_state: '4', player_replay_index: '0' })
  const news = ada.heard.filter(({ name }) => name === 'notifyclientupdated').flatMap(({ rows }) => rows)
  expect(news.filter(({ song_title }) => song_title === 'Greensleeves')).toHaveLength(1)
})

test('a bot takes nobody’s place and keeps no channel', async () => {
  const { server, clients } = await serverWithBot(['Ada'], 0, { maxClients: 2 })
  const [ada] = clients as [TestClient]
  await ada.ask('channelcreate', {
    channel_name: 'Tent',
    channel_delete_delay: 1,
    channel_maxclients: 2,
    channel_flag_maxclients_unlimited: 0,
  })
  const cid = (await ada.ask('channellist')).find(({ channel_name }) => channel_name === 'Tent')!.cid!
  await ada.ask('musicbotcreate', { cid })
  const bert = await connectTestClient(server.port, 'Bert')
  await bert.ask('clientmove', { clid: bert.id, cid })
  const bot = botOf(bert)
  await bert.ask('musicbotplayeraction', { bot_id: bot.bot_id, action: PLAY })
  await expect(ada.ask('clientkick', { clid: bot.clid, reasonid: 5 })).rejects.toThrow('5131')

  for (const client of [ada, bert]) await client.ask('clientmove', { clid: client.id, cid: LOBBY })
  await ada.hears('notifychanneldeleted')
  // Where it waits now, nobody has asked for music.
  expect(await playerOf(ada, bot)).toMatchObject({ player_state: '4' })
  expect((await ada.ask('clientinfo', { clid: bot.clid }))[0]).toMatchObject({ cid: String(LOBBY) })
  await ada.ask('musicbotdelete', { bot_id: bot.bot_id })
  await expect(playerOf(ada, bot)).rejects.toThrow('5120')
})

test('a bot gets no right that its ruler lacks', async () => {
  const { clients, bot } = await serverWithBot(['Ada', 'Bert'], 0)
  const [ada, bert] = clients as [TestClient, TestClient]
  const { playlist_id, clid } = bot
  const ruling = { permsid: 'i_client_music_modify_power', permvalue: 75 }
  await ada.ask('playlistclientaddperm', { playlist_id, cldbid: await databaseIdOf(bert), ...ruling })
  await bert.ask('clientedit', { clid, client_is_channel_commander: 1 })
  const first = { clid, client_is_priority_speaker: 1 }
  await expect(bert.ask('clientedit', first)).rejects.toThrow('2568')
  await ada.ask('clientedit', first)
})

test('a station tells what it plays, and a song that has gone makes way for the next', async () => {
  const sound = mp3Of([{ hertz: 1000, ms: 5000 }])
  const title = Buffer.from(`\x02StreamTitle='Für Elise';`.padEnd(33, '\0'), 'latin1')
  let isThere = true
  const web = await serveWeb(({ url }, response) => {
    if (!isThere) response.writeHead(404).end()
    else if (url === '/song.mp3') response.end(sound)
    else {
      response.writeHead(200, { 'icy-name': 'Radio Ada', 'icy-metaint': '20000' })
      response.write(Buffer.concat([sound.subarray(0, 20_000), title, sound.subarray(20_000)]))
    }
  })
  const { clients, bot } = await serverWithBot(['Ada'], 1)
  const [ada] = clients as [TestClient]
  const { bot_id, playlist_id } = bot
  const act = (action: number) => ada.ask('musicbotplayeraction', { bot_id, action })
  for (const url of [`${web}/station`, `${web}/song.mp3`]) {
    await ada.ask('playlistsongadd', { playlist_id, url, type: 'url' })
  }
  await act(PREVIOUS)
  await act(PREVIOUS)
  await act(PLAY)
  const ear = await openEars(ada)
  await soon(() => expect(ear.hertz()).toBe(1000))
  await soon(async () =>
    expect(await playerOf(ada, bot)).toMatchObject({ song_title: 'Radio Ada', player_title: 'Für Elise' }),
  )
  isThere = false
  await act(NEXT)
  await soon(async () => expect((await playerOf(ada, bot)).song_title).toBe('Ode to Joy'))
  expect((await ada.hears('notifytextmessage'))[0]!.msg).toContain('song')
})

test('songs that are over at once come to an end', async () => {
  const web = await serveWeb((_, response) => response.end(mp3Of([{ hertz: 1000, ms: 110 }])))
  const { clients, bot } = await serverWithBot(['Ada'], 1)
  const [ada] = clients as [TestClient]
  const { clid, bot_id, playlist_id } = bot
  for (const { song_id } of await ada.ask('playlistsonglist', { playlist_id }))
    await ada.ask('playlistsongremove', { playlist_id, song_id: song_id! })
  for (const url of [`${web}/one`, `${web}/two`])
    await ada.ask('playlistsongadd', { playlist_id, url, type: 'url' })
  await ada.ask('clientedit', { clid, client_flag_notify_song_change: 1 })
  await ada.ask('musicbotplayeraction', { bot_id, action: PLAY })
  await soon(async () => expect(await playerOf(ada, bot)).toMatchObject({ player_state: '4' }))
  expect(ada.heard.filter(({ name }) => name === 'notifytextmessage').length).toBeGreaterThan(5)
})

test('strangers outside a channel with a password play nothing there', async () => {
  const { clients, cid, bot } = await serverWithBot(['Ada', 'Bert', 'Eve'], 2)
  const [ada, bert, eve] = clients
  await ada.ask('channeledit', { cid, channel_password: 'open sesame' })
  const play = { bot_id: bot.bot_id, action: PLAY }
  await expect(eve.ask('musicbotplayeraction', play)).rejects.toThrow('781')
  await bert.ask('musicbotplayeraction', play)
})
