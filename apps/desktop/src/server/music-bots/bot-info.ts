import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { BotInfo } from '@brondal/shared/music-bots/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { queryClientInfo } from '../../protocol/commands.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseFloatValue, parseInteger, parseTreeNumber } from '../../protocol/values.ts'
import { isDuradAroClient } from '../../session/clients/types.ts'
import { keptForClients } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'
import { captureBotRow } from './player-rows.ts'
import { complainAgain, execDuradAroCommand } from './quiet-command.ts'
import { ensureDuradAroPlaylist, firstText, imageIn, songsOf } from './songs.ts'

export type Bot = {
  /** In the channel tree. */
  id: string
  clientId: number
  /** The server's own commands for bots take this one. */
  databaseId: number
  playlistId: number
  properties: NotifyRow
}

/** What the session knows of a bot. Undefined for people, and for whoever has gone. */
function findBot({ model }: Session, id: string): Bot | undefined {
  const clientId = parseTreeNumber(id, 'u-') ?? 0
  const properties = model.clientProperties.get(clientId)
  if (!properties || !model.clientMap.has(clientId)) return undefined
  const databaseId = parseInteger(properties.client_database_id, 0)
  if (!isDuradAroClient(model, clientId) || databaseId <= 0) return undefined
  return { id, clientId, databaseId, playlistId: parseInteger(properties.client_playlist_id, 0), properties }
}

export function requireBot(session: Session, id: string): Bot {
  const bot = findBot(session, id)
  if (!bot) throw new Failure('musicBots.gone')
  return bot
}

export function requirePlaylistOf(session: Session, id: string): number {
  const { playlistId } = requireBot(session, id)
  if (playlistId <= 0) throw new Failure('musicBots.noPlaylist')
  return playlistId
}

/** `cached` asks the server nothing. `full` also follows the bot and reads its playlist, `refresh` what may change. */
export async function getBotInfo(
  session: Session,
  id: string,
  { mode = 'full' }: { mode?: 'cached' | 'full' | 'refresh' } = {},
): Promise<BotInfo | null> {
  const { model, service } = session
  if (mode !== 'cached' && service.isClientCommandReady(model.client)) {
    if (mode === 'full') await followBot(session, id)
    else await refreshBot(session, id)
  }
  const bot = findBot(session, id)
  if (!bot) return null
  const info = buildBotInfo(session, bot)
  // Until the server has told its playlist, the pages say that they are still loading.
  const isRead = mode !== 'cached' || songsOf(session, bot.playlistId) !== undefined
  return isRead ? info : { ...info, botDatabaseId: 0 }
}

async function followBot(session: Session, id: string): Promise<void> {
  complainAgain(session)
  // Some servers tell only now that it is a bot.
  await queryBotClient(session, id)
  const bot = findBot(session, id)
  if (!bot) return
  const values = { bot_id: bot.databaseId }
  await execDuradAroCommand(session, 'musicbotsetsubscription', values, 'musicBots.notFollowed')
  await queryPlayer(session, bot)
  const { playlistId = 0 } = findBot(session, id) ?? {}
  await ensureDuradAroPlaylist(session, playlistId)
  await findMissingTitle(session, id)
}

async function refreshBot(session: Session, id: string): Promise<void> {
  const known = findBot(session, id)
  if (!known) return
  await queryPlayer(session, known)
  const bot = findBot(session, id)
  // What a station plays is told with its client.
  if (bot && isLive(bot)) await queryBotClient(session, id)
  else await findMissingTitle(session, id)
}

const isLive = ({ properties: { player_seekable, player_max_index } }: Bot) =>
  player_seekable === '0' || parseInteger(player_max_index, 0) <= 0

/** The answer comes as news of the player. */
const queryPlayer = (session: Session, { databaseId }: Bot) =>
  execDuradAroCommand(session, 'musicbotplayerinfo', { bot_id: databaseId }, 'musicBots.notRead')

/** Brings into the model what the server tells of the bot's client. */
export async function queryBotClient(session: Session, id: string): Promise<void> {
  const { model } = session
  const { client } = model
  const clientId = parseTreeNumber(id, 'u-') ?? 0
  if (!client || !model.clientMap.has(clientId)) return
  const row = await queryClientInfo(client, clientId).catch(() => undefined)
  // Whoever has left meanwhile must not come back into the model.
  const isThere = model.client === client && model.clientMap.has(clientId)
  if (row && isThere) captureBotRow(session, { ...row, clid: String(clientId) })
}

/** For which song of each bot the playlist was read once more. */
const keptSearches = keptForClients<string>()

/** The playlist may know the song by now. */
async function findMissingTitle(session: Session, id: string): Promise<void> {
  const bot = findBot(session, id)
  const songId = bot?.properties.song_id ?? ''
  if (!bot || parseInteger(songId, 0) <= 0 || titleOf(session, bot)) return
  const searches = keptSearches(session)
  if (searches.get(bot.clientId) === songId) return
  searches.set(bot.clientId, songId)
  await ensureDuradAroPlaylist(session, bot.playlistId, { force: true })
}

const currentSong = (session: Session, { playlistId, properties }: Bot) =>
  songsOf(session, playlistId)?.find(({ id }) => id === parseInteger(properties.song_id, 0))

/** Of a station, the playlist knows the name, and the player what it plays. Addresses are no titles. */
function titleOf(session: Session, bot: Bot): string {
  const { song_metadata_title, player_title, song_title, song_url } = bot.properties
  const listed = currentSong(session, bot)?.title
  const told = [song_metadata_title, player_title, song_title].filter((title) => title && title !== song_url)
  return firstText(told.find((title) => title !== listed) ?? told[0], listed === song_url ? '' : listed)
}

const STATES: Record<string, TextKey> = {
  0: 'duradAro.state.sleeping',
  1: 'duradAro.state.loading',
  2: 'duradAro.state.playing',
  3: 'duradAro.state.paused',
  4: 'duradAro.state.stopped',
}

function buildBotInfo(session: Session, bot: Bot): BotInfo {
  const { id, clientId, databaseId, playlistId, properties } = bot
  const number = (key: string) => parseInteger(properties[key], 0)
  const song = currentSong(session, bot)
  const playerState = number('player_state')
  return {
    id,
    name: session.model.clientMap.get(clientId)?.nickname ?? '',
    status: t(STATES[playerState] ?? 'info.unknown'),
    volume: Math.round(100 * parseFloatValue(properties.player_volume, 1)),
    clientId,
    botDatabaseId: databaseId,
    playerState,
    playlistId,
    replayIndex: number('player_replay_index'),
    bufferedIndex: number('player_buffered_index'),
    maxIndex: number('player_max_index'),
    seekable: properties.player_seekable === '1',
    currentTrackUrl: firstText(properties.song_url) || undefined,
    currentTrackId: number('song_id') || undefined,
    thumbnailUrl:
      imageIn(properties.song_metadata_thumbnail_url) ||
      imageIn(properties.song_thumbnail) ||
      song?.thumbnailUrl,
    playlist: (songsOf(session, playlistId) ?? []).map((song) =>
      song.title ? song : { ...song, title: t('musicBots.untitled', { id: song.id }) },
    ),
    currentTrack:
      firstText(titleOf(session, bot), properties.song_url, properties.player_description) || undefined,
  }
}
