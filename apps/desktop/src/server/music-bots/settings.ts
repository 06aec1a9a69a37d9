/*
 * Reads and saves the settings of a bot, which are split between the properties of its client and
 * those of its playlist. Reading merges both into one answer and carries on if the playlist cannot
 * be read. Saving sorts the request into the same two halves and sends a command only for a half
 * in which something is given.
 */
import type { BotEditSettingsRequest, KnownBotSettings } from '@brondal/shared/music-bots/records.ts'
import { t } from '../../i18n/app-locale.ts'
import type { CommandValues } from '../../protocol/command.ts'
import { errorMessage } from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { isTeamSpeakFlagSet, parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'
import { queryBotClient, requireBot, requirePlaylistOf } from './bot-info.ts'
import { changePlaylist, getPlaylistInfo } from './playlists.ts'

/** Half of them are the bot's own, the others those of its playlist, which not everybody may read. */
export async function getBotSettings(session: Session, botId: string): Promise<KnownBotSettings> {
  // Must finish before requireBot, so that the properties taken there are those present after the
  // query.
  await queryBotClient(session, botId)
  const { clientId, playlistId, properties: bot } = requireBot(session, botId)
  let playlist: NotifyRow = {}
  let playlistRefusal: string | undefined
  try {
    if (playlistId > 0) playlist = await getPlaylistInfo(session, playlistId)
  } catch (error) {
    // The refusal goes into the answer as text instead of failing the request. The playlist fields
    // then show their defaults, and `playlistRefusal` tells these apart from real values.
    playlistRefusal = errorMessage(error)
  }
  // Numbers are forced into range: a replay mode of 7 becomes 3, and a negative maximum size
  // becomes 0.
  return {
    botId,
    name: session.model.clientMap.get(clientId)?.nickname ?? '',
    channelCommander: isTeamSpeakFlagSet(bot.client_is_channel_commander),
    prioritySpeaker: isTeamSpeakFlagSet(bot.client_is_priority_speaker),
    replayMode: Math.min(3, Math.max(0, parseInteger(playlist.playlist_replay_mode, 0))),
    maxPlaylistSize: Math.max(0, parseInteger(playlist.playlist_max_songs, 0)),
    deletePlayed: isTeamSpeakFlagSet(playlist.playlist_flag_delete_played),
    notifySongChange: isTeamSpeakFlagSet(bot.client_flag_notify_song_change),
    playlistRefusal,
  }
}

export async function editBotSettings(session: Session, request: BotEditSettingsRequest): Promise<void> {
  const { botId, name, replayMode, maxPlaylistSize } = request
  const { clientId } = requireBot(session, botId)
  // Undefined stands for "not to be changed". A name made of blanks only becomes undefined too, so
  // it cannot empty the nickname.
  const ofBot = {
    client_nickname: name?.trim() || undefined,
    client_is_channel_commander: request.channelCommander,
    client_is_priority_speaker: request.prioritySpeaker,
    client_flag_notify_song_change: request.notifySongChange,
  }
  const ofPlaylist = {
    playlist_replay_mode: replayMode,
    playlist_max_songs: maxPlaylistSize,
    playlist_flag_delete_played: request.deletePlayed,
  }
  const { service } = session
  const client = service.requireConnectedClient()
  if (hasChange(ofBot)) await client.execCommand('clientedit', { clid: clientId, ...ofBot })
  // The bot's half is already saved when this runs. If this one fails, that half stays changed and
  // no event is pushed.
  if (hasChange(ofPlaylist)) await changePlaylist(session, requirePlaylistOf(session, botId), ofPlaylist)
  service.pushEvent(t('musicBots.settingsSaved'), 'info')
}

/**
 * False, 0 and null count as changes, so a flag can be switched off.
 */
const hasChange = (values: CommandValues) => Object.values(values).some((value) => value !== undefined)
