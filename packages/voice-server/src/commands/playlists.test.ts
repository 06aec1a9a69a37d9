import { connect } from 'node:net'
import { networkInterfaces } from 'node:os'
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test } from 'vitest'
import { botOf, serverWithBot, serveWeb } from '../music/testing/music-server.ts'
import { startVoiceServer } from '../server.ts'
import { mp3Of } from '../studio/testing/mp3.ts'
import { connectTestClient, databaseIdOf, newIdentity, type TestClient } from '../testing/test-client.ts'
import { temporaryFolder } from '../testing/test-server.ts'

const PLAY = 1
const tone = mp3Of([{ hertz: 1000, ms: 2000 }])

const songsOf = async (client: TestClient, { playlist_id }: { playlist_id: string }) =>
  (await client.ask('playlistsonglist', { playlist_id })).map(({ song_title }) => song_title)
const lastSongOf = async (client: TestClient, { playlist_id }: { playlist_id: string }) =>
  (await client.ask('playlistsonglist', { playlist_id })).at(-1)

/** As programs write it in front of the sound. */
function tagged(title: string, coverBytes: number): Buffer {
  const field = (name: string, content: Buffer) => {
    const head = Buffer.alloc(10)
    head.write(name)
    head.writeUInt32BE(content.length, 4)
    return Buffer.concat([head, content])
  }
  const fields = Buffer.concat([
    field('TIT2', Buffer.concat([Buffer.of(1, 0xff, 0xfe), Buffer.from(title, 'utf16le')])),
    field('TPE1', Buffer.from('\0Ada')),
    field('APIC', Buffer.alloc(coverBytes, 0xff)),
  ])
  const size = [21, 14, 7, 0].map((bits) => (fields.length >> bits) & 0x7f)
  return Buffer.concat([Buffer.from([0x49, 0x44, 0x33, 3, 0, 0, ...size]), fields, tone])
}

test('a playlist takes what can be played, and says why it refuses the rest', async () => {
  const web = await serveWeb(({ url }, response) => {
    if (url === '/page') response.setHeader('content-type', 'text/html').end('<html>')
    else if (url === '/text') response.end('words')
    else if (url === '/moved') response.writeHead(302, { location: '/my%20song.mp3' }).end()
    else if (url === '/my%20song.mp3') response.end(tone)
    else if (url === '/cover') response.end(tagged('Füße', 200_000))
    else if (url === '/station') response.writeHead(200, { 'icy-name': 'Radio Ada' }).write(tone)
    else if (url !== '/silent') response.writeHead(404).end()
  })
  const { clients, bot } = await serverWithBot(['Ada'], 0)
  const [ada] = clients as [TestClient]
  const add = async (path: string) => {
    await ada.ask('playlistsongadd', { playlist_id: bot.playlist_id, url: web + path, type: 'url' })
    return lastSongOf(ada, bot)
  }
  await expect(add('/page')).rejects.toThrow('5129')
  await expect(add('/text')).rejects.toThrow('5130')
  await expect(add('/nothing')).rejects.toThrow('5127 nothing to play at this address 404')
  expect(await add('/moved')).toMatchObject({ song_title: 'moved', song_length: '2002' })
  expect(await add('/cover')).toMatchObject({
    song_title: 'Füße',
    song_description: 'Ada',
    song_length: '2002',
  })
  expect(await add('/station')).toMatchObject({ song_title: 'Radio Ada', song_length: '0' })
  const since = performance.now()
  await expect(add('/silent')).rejects.toThrow('5127')
  // A song that falls silent later has fifteen seconds, but people wait for this answer.
  expect(performance.now() - since).toBeLessThan(10_000)

  await ada.ask('playlistedit', { playlist_id: bot.playlist_id, playlist_max_songs: 6 })
  await expect(add('/moved')).rejects.toThrow('5126')
})

test('a server that others reach looks at nothing in its own network', async () => {
  const web = await serveWeb((_, response) => response.end(tone))
  const ownAddresses = Object.values(networkInterfaces())
    .flatMap((addresses) => addresses ?? [])
    .flatMap(({ family, address }) => (family === 'IPv4' ? address : []))
  const { clients, bot } = await serverWithBot(['Ada'], 0, { host: '0.0.0.0' })
  const [ada] = clients as [TestClient]
  for (const url of [
    web,
    web.replace('127.0.0.1', 'localhost'),
    web.replace('http', 'https'),
    'http://[::1]/',
    ...ownAddresses.map((address) => web.replace('127.0.0.1', address)),
  ]) {
    const song = { playlist_id: bot.playlist_id, url, type: 'url' }
    await expect(ada.ask('playlistsongadd', song)).rejects.toThrow('5128')
  }
})

test('a file of a channel is played, and goes when it has been', async () => {
  const { clients, bot, cid } = await serverWithBot(['Ada'], 1)
  const [ada] = clients as [TestClient]
  await ada.ask('ftcreatedir', { cid, dirname: '/my songs' })
  const file = { cid, path: '/my songs', name: 'a tone.mp3', size: tone.length, overwrite: 0 }
  const [upload] = await ada.ask('ftinitupload', file)
  const socket = connect({ port: Number(upload!.port), host: '127.0.0.1', allowHalfOpen: true })
  socket.write(upload!.ftkey!)
  await socket.end(tone).resume().toArray()

  const { playlist_id } = bot
  const url = `cid=${cid} path=\\/my\\ssongs name=a\\stone.mp3`
  await ada.ask('playlistsongadd', { playlist_id, url, type: 'channel' })
  await ada.ask('playlistedit', { playlist_id, playlist_flag_delete_played: 1 })
  const song_id = (await lastSongOf(ada, bot))!.song_id!
  await ada.ask('playlistsongsetcurrent', { playlist_id, song_id })
  await ada.ask('playlistsetsubscription', { playlist_id })
  await ada.ask('clientedit', { clid: bot.clid, client_flag_notify_song_change: 1 })
  await ada.ask('musicbotplayeraction', { bot_id: bot.bot_id, action: PLAY })
  expect((await ada.hears('notifytextmessage'))[0]).toMatchObject({ msg: '♪ a tone', target: cid })
  expect((await ada.hears('notifyplaylistsongremove'))[0]).toMatchObject({ playlist_id, song_id })
  expect((await ada.hears('notifytextmessage'))[0]).toMatchObject({ msg: '♪ Ode to Joy' })
})

test('a playlist decides who may do what with it', async () => {
  const { clients, bot } = await serverWithBot(['Ada', 'Bert', 'Cara'], 0)
  const [ada, bert, cara] = clients as [TestClient, TestClient, TestClient]
  const { playlist_id, bot_id } = bot
  const [adasId, bertsId] = [await databaseIdOf(ada), await databaseIdOf(bert)]
  const add = (client: TestClient) =>
    client.ask('playlistsongadd', { playlist_id, url: 'http://', type: 'url' })
  const give = (author: TestClient, cldbid: string, permsid: string, permvalue: number) =>
    author.ask('playlistclientaddperm', { playlist_id, cldbid, permsid, permvalue })

  await expect(add(bert)).rejects.toThrow('5127')
  await give(ada, bertsId, 'i_playlist_song_add_power', 0)
  await expect(add(bert)).rejects.toThrow('2568')
  await expect(add(cara)).rejects.toThrow('5127')
  await ada.ask('playlistaddperm', {
    playlist_id,
    permsid: 'i_client_music_needed_play_power',
    permvalue: 50,
  })
  await expect(cara.ask('musicbotplayeraction', { bot_id, action: PLAY })).rejects.toThrow('2568')
  await expect(cara.ask('playlistpermlist', { playlist_id })).rejects.toThrow('2568')

  // Who may change powers hands out no more than they have, and takes nothing from those above them.
  await give(ada, bertsId, 'i_playlist_permission_modify_power', 30)
  await expect(give(bert, bertsId, 'i_playlist_song_remove_power', 10)).rejects.toThrow('2568')
  await expect(give(bert, adasId, 'i_playlist_view_power', 0)).rejects.toThrow('2568')
  const held = { playlist_id, cldbid: bertsId, permsid: 'i_playlist_song_add_power' }
  await expect(bert.ask('playlistclientdelperm', held)).rejects.toThrow('2568')
  await give(bert, bertsId, 'i_playlist_view_power', 20)
  await ada.ask('playlistclientdelperm', { playlist_id, cldbid: bertsId, permsid: 'i_playlist_view_power' })
  expect(await bert.ask('playlistclientlist', { playlist_id })).toMatchObject([{ cldbid: bertsId }])
  // A small value of her own locks no administrator out.
  const modify = { playlist_id, cldbid: adasId, permsid: 'i_playlist_permission_modify_power' }
  for (const permvalue of [0, 40]) await give(ada, adasId, modify.permsid, permvalue)
  await ada.ask('playlistclientdelperm', modify)
  expect(await bert.ask('playlistclientpermlist', { playlist_id, cldbid: bertsId })).toMatchObject([
    { permsid: 'i_playlist_song_add_power', permvalue: '0' },
    { permsid: 'i_playlist_permission_modify_power', permvalue: '30' },
  ])
})

test('bots and playlists outlast the server', async () => {
  const folder = await temporaryFolder()
  const identity = newIdentity()
  const before = await startVoiceServer({ folder, jukebox: true })
  const ada = await connectTestClient(before.port, 'Ada', { identity })
  const room = (await ada.ask('clientlist'))[0]!
  const bot = botOf(ada)
  const { playlist_id } = bot
  await ada.ask('clientedit', { clid: bot.clid, client_nickname: 'Wurlitzer', player_volume: '0.50' })
  await ada.ask('clientmove', { clid: bot.clid, cid: 4 })
  const [song] = await ada.ask('playlistsonglist', { playlist_id })
  await ada.ask('playlistsongremove', { playlist_id, song_id: song!.song_id! })
  await before.close()

  const after = await startVoiceServer({ folder, jukebox: true })
  const back = await connectTestClient(after.port, 'Ada', { identity })
  const [again] = await back.ask('clientlist')
  expect(again).toMatchObject({ client_nickname: 'Wurlitzer', player_volume: '0.50', cid: '4' })
  expect(again!.client_unique_identifier).toBe(room.client_unique_identifier)
  expect(await songsOf(back, bot)).toEqual(['Greensleeves', 'Frère Jacques'])
  await back.ask('musicbotplayeraction', { bot_id: bot.bot_id, action: PLAY })
  await soon(async () => {
    const [player] = await back.ask('musicbotplayerinfo', { bot_id: bot.bot_id })
    expect(player).toMatchObject({ player_state: '2', song_title: 'Greensleeves' })
  })
  await after.close()
})

test('what a bot plays in a hidden channel, nobody else reads or changes', async () => {
  const { clients, cid, bot } = await serverWithBot(['Ada', 'Eve'], 1)
  const [ada, eve] = clients
  const { playlist_id } = bot
  await eve.ask('playlistsetsubscription', { playlist_id })
  const power = { permsid: 'i_channel_needed_view_power', permvalue: 50, permnegated: 0, permskip: 0 }
  await ada.ask('channeladdperm', { cid, ...power })
  const url = await serveWeb((_, response) => response.end(tone))
  await ada.ask('playlistsongadd', { playlist_id, url: `${url}/?token=secret`, type: 'url' })
  await expect(eve.ask('playlistlist')).rejects.toThrow('1281')
  await expect(eve.ask('playlistsonglist', { playlist_id })).rejects.toThrow('2568')
  await expect(eve.ask('playlistsongadd', { playlist_id, url, type: 'url' })).rejects.toThrow('2568')
  expect(JSON.stringify(eve.heard)).not.toContain('secret')
})
