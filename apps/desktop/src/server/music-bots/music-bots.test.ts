/*
 * Runs the music bot operations against a session with one bot, whose server is a function from
 * command line to answer. Notifications are fed in through `hear`, and the tests then look at what
 * the pages would be shown, which commands went out and what was logged. They cover the loading of
 * the playlist, changes of song, refusals, escaping, seeking and the size of the answer.
 */
import { soon } from '@brondal/shared/testing/soon.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { ProtocolConnectionStatus } from '../../protocol/client-options.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import type { TestAnswer } from '../../session/testing.ts'
import { openServerOperations, refusal } from '../testing.ts'
import { getBotInfo } from './bot-info.ts'
import { setPlaylistPermission } from './permissions.ts'
import { refreshBotInfo, seekBot, setBotVolume } from './player.ts'
import { editBotSettings, getBotSettings } from './settings.ts'
import { addBotFileSong } from './song-changes.ts'

// Keeps the console quiet; the spies are set anew before each test.
beforeEach(() => {
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
})

const forbidden = refusal(2568, 'insufficient client permissions')
/**
 * The second song has no title, so its address is expected in the list instead.
 */
const songs: NotifyRow[] = [
  { playlist_id: '3', song_id: '1', song_title: 'Morning', song_url: 'http://a/1.mp3' },
  // Only the first row names the playlist.
  { song_id: '2', song_url: 'http://a/2.mp3' },
]

/** A session beside a bot with the playlist 3. The server lists `songs` unless it answers something else. */
function open(answer: TestAnswer = () => []) {
  // `hear` is declared only below. That works because this function first runs when a command is
  // sent, after the destructuring is done.
  const opened = openServerOperations((line) => {
    if (line.startsWith('playlistsonglist')) hear('notifyplaylistsonglist', ...songs)
    return answer(line)
  })
  const { session, model, service, hear, addClients } = opened
  // Without this status getBotInfo may not count the client as ready for commands, and would then
  // skip its questions.
  Object.assign(model.client!, { status: ProtocolConnectionStatus.Connected })
  addClients({ clid: '7', cid: '1', client_type: '4', client_nickname: 'Jukebox' })
  // A bot is only recognised with a database id above 0, so this has to be in the model before the
  // first question.
  service.captureClientProperties({ clid: '7', client_database_id: '70', client_playlist_id: '3' })
  return {
    ...opened,
    // News of the player names the bot by its database id 70, not by its client id 7.
    played: (row: NotifyRow) => hear('notifymusicplayerinfo', { bot_id: '70', ...row }),
    // Reads only what the session holds, while `select` asks the server as well, as when people
    // click on the bot.
    shown: () => getBotInfo(session, 'u-7', { mode: 'cached' }),
    select: () => getBotInfo(session, 'u-7'),
  }
}

test('a playlist is not taken for empty before the server has told it', async () => {
  const { shown, select } = open()
  // The id 70 is known already, but 0 tells the pages that they are still loading.
  expect(await shown()).toMatchObject({ botDatabaseId: 0 })
  await select()
  expect(await shown()).toMatchObject({ botDatabaseId: 70 })
})

test('a new song shows nothing of the one before', async () => {
  const { played, shown, select } = open()
  await select()
  const cover = 'http://a/cover.png'
  // Song 9 is not in the playlist, so title and cover can only come from this row.
  played({ player_state: '2', song_id: '9', song_title: 'Old', song_metadata_thumbnail_url: cover })
  expect(await shown()).toMatchObject({ currentTrack: 'Old', thumbnailUrl: cover, playerState: 2 })
  // Names the new song alone. The title must now come from the playlist, and the old cover must
  // go, as song 1 has none.
  played({ song_id: '1' })
  expect(await shown()).toMatchObject({ currentTrack: 'Morning', thumbnailUrl: undefined })
})

test('the pages hear at once what becomes of the player that people look at', async () => {
  const { model, played, sent } = open()
  // The same news comes twice, first while another node is selected, so exactly one message is
  // expected.
  for (const selected of ['u-8', 'u-7']) {
    model.selectedNodeId = selected
    played({ player_state: '2' })
  }
  expect(sent('musicBots.playerChanged')).toEqual([{ botId: 'u-7' }])
})

test('the songs stay while they are read again, and when that is refused', async () => {
  // Undefined for the first reading; later it holds a promise that keeps the second one waiting.
  let listing: Promise<NotifyRow[]> | undefined
  const { session, shown, select, lines, log } = open((line) =>
    line.startsWith('playlistsonglist') ? (listing ?? []) : [],
  )
  const titles = async () => (await shown())!.playlist.map(({ title }) => title)
  await select()
  const both = ['Morning', 'http://a/2.mp3']
  expect(await titles()).toEqual(both)

  const { promise, reject } = Promise.withResolvers<NotifyRow[]>()
  listing = promise
  const file = { botId: 'u-7', channelId: 'ch-5', path: 'My songs', name: 'a b.mp3' }
  // Not awaited yet, since it ends only after the playlist was read again.
  const adding = addBotFileSong(session, file)
  // The second listing has to be under way before the titles are compared, or the check would
  // prove nothing.
  await soon(() => expect(lines.filter((line) => line.startsWith('playlistsonglist'))).toHaveLength(2))
  expect(await titles()).toEqual(both)
  reject(forbidden)
  // Must not reject: the song was added, and only the reading after it was refused.
  await adding
  expect(await titles()).toEqual(both)
  expect(log.at(-1)).toBe('Datei „a b.mp3“ zur Bot-Playlist hinzugefügt')
})

test('a refusal is told once each time that people select the bot', async () => {
  // Refuses the commands that begin with "musicbot", among them both that a selection sends, the
  // subscription and the question about the player.
  const { session, select, log } = open((line) => (line.startsWith('musicbot') ? forbidden : []))
  const complaints = () => log.filter((line) => line.startsWith('Bot-Informationen')).length
  await select()
  // A refresh meets the same refusal but stays silent; only selecting the bot allows a new
  // complaint.
  await refreshBotInfo(session, 'u-7')
  expect(complaints()).toBe(1)
  await select()
  expect(complaints()).toBe(2)
})

test('a playlist that changes meanwhile is not taken for the bot’s own', async () => {
  const { session, hear } = open((line) => {
    if (!line.startsWith('playlistinfo')) return []
    const others = { playlist_id: '4', playlist_replay_mode: '1' }
    const own = { playlist_id: '3', playlist_replay_mode: '9', playlist_max_songs: '-1' }
    // The foreign playlist 4 comes first, so taking the first row would give the wrong replay
    // mode. Of the own row, 9 is expected to become 3 and the limit of -1 to become 0.
    hear('notifyplaylistinfo', others, own)
    return []
  })
  expect(await getBotSettings(session, 'u-7')).toMatchObject({ replayMode: 3, maxPlaylistSize: 0 })
})

test('whoever may not read the playlist sees what the bot itself is set to', async () => {
  const { session, service } = open((line) => (line.startsWith('playlistinfo') ? forbidden : []))
  // This setting belongs to the client and not to the playlist, so it can be shown in spite of the
  // refusal.
  service.captureClientProperties({ clid: '7', client_is_channel_commander: '1' })
  const settings = await getBotSettings(session, 'u-7')
  // The refusal is handed over as part of the settings instead of being thrown.
  expect(settings).toMatchObject({ channelCommander: true, playlistRefusal: forbidden.message })
})

// `sent` is only a part of the expected line. In the second row the blank must be escaped, or the
// rest of the name would be read as a value of its own. In the last row a name of blanks counts as
// no change.
test.each([
  {
    what: 'a file of a channel',
    act: addBotFileSong,
    with: { botId: 'u-7', channelId: 'ch-5', path: 'My songs', name: 'a b.mp3' },
    // Escaped once for its own words, and once more for the command.
    sent: 'url=cid=5\\spath=\\\\\\/My\\\\ssongs\\sname=a\\\\sb.mp3 type=channel',
  },
  {
    what: 'a permission with a blank in its name',
    act: setPlaylistPermission,
    with: { playlistId: 3, permission: 'x permvalue=100', value: 1 },
    sent: 'playlistaddperm playlist_id=3 permsid=x\\spermvalue=100 permvalue=1 permskip=0 permnegated=0',
  },
  {
    what: 'the lack of a value',
    act: setPlaylistPermission,
    with: { playlistId: 3, permission: 'x', value: null, clientDatabaseId: 9 },
    sent: 'playlistclientdelperm playlist_id=3 cldbid=9 permsid=x',
  },
  {
    what: 'only the setting that was changed',
    act: editBotSettings,
    with: { botId: 'u-7', replayMode: 3, name: ' ' },
    sent: 'playlistedit playlist_id=3 playlist_replay_mode=3',
  },
])('the server is told of $what', async ({ act, with: request, sent }) => {
  const { session, lines } = open()
  // The functions take different requests, which the table cannot tie together by type, hence the
  // cast.
  await act(session, request as never)
  expect(lines.find((line) => line.includes(sent))).toBeDefined()
  // A blank name must not rename the bot, so no row may lead to a clientedit.
  expect(lines.filter((line) => line.startsWith('clientedit'))).toEqual([])
})

test('the player goes on from where the song is now', async () => {
  const { session, played, lines } = open()
  // Song 1 plays at 40,000 of 90,000. Seeking is sent as a distance from there, so the wanted
  // position is compared with this one.
  played({
    player_state: '2',
    song_id: '1',
    player_seekable: '1',
    player_max_index: '90000',
    player_replay_index: '40000',
  })
  // Already at this position, so nothing is sent.
  await seekBot(session, 'u-7', 40_000)
  await seekBot(session, 'u-7', 30_000)
  // Still measured from 40,000, as the player has reported nothing new: 5,000 forward with action
  // 5, after 10,000 back with action 6.
  await seekBot(session, 'u-7', 45_000)
  // Percent become a fraction, so 55 is sent as 0.55.
  await setBotVolume(session, 'u-7', 55)
  const told = lines.filter((line) => /^musicbotplayeraction|^clientedit/.test(line))
  expect(told).toEqual([
    'musicbotplayeraction bot_id=70 action=6 units=10000',
    'musicbotplayeraction bot_id=70 action=5 units=5000',
    'clientedit clid=7 player_volume=0.55',
  ])
})

test('a playlist of endless titles does not hold up the windows that show it', async () => {
  const { hear, select, shown } = open()
  await select()
  // Four such texts in each of 10,000 songs make 400 million characters. The answer has to stay
  // below 10 million, which is less than 1,000 a song if all were listed.
  const endless = 'x'.repeat(10_000)
  const texts = { song_title: endless, song_description: endless, song_url: endless }
  for (let id = 1; id <= 10_000; id++)
    hear('notifyplaylistsongadd', {
      playlist_id: '3',
      song_id: String(id),
      song_metadata_description: endless,
      ...texts,
    })
  expect(JSON.stringify(await shown()).length).toBeLessThan(10_000_000)
})
