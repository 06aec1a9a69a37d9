/*
 * Adds songs to the playlist of a bot, from an address or from a channel's files, and removes
 * them. Both ways of adding share one path, which sends the command and then reads the whole
 * playlist again. Removing takes the song out of the kept list directly and answers with fresh bot
 * info. Events for the user come after the server has accepted the change.
 */
import type { BotInfo } from '@brondal/shared/music-bots/records.ts'
import { escapeCommandValue } from '@brondal/voice-link/command-text.ts'
import { t } from '../../i18n/app-locale.ts'
import type { Session } from '../../session/session.ts'
import { nameOnServer, placeOf } from '../channel-files/place.ts'
import { requirePlaylistOf } from './bot-info.ts'
import { refreshBotInfo } from './player.ts'
import { ensureDuradAroPlaylist, removePlaylistEntry } from './songs.ts'

export async function addBotSong(session: Session, botId: string, url: string): Promise<void> {
  await addSong(session, botId, { url, type: 'url' })
  session.service.pushEvent(t('musicBots.songAdded'), 'info')
}

/** Adds a file of a channel. `path` is its folder. */
export async function addBotFileSong(
  session: Session,
  { botId, name, ...request }: { botId: string; channelId: string; path: string; name: string },
): Promise<void> {
  const place = placeOf(session, request)
  // A raw blank in the folder or the name would end its word early and spoil the address built
  // below.
  const [folder, told] = [place.folder, nameOnServer(session, place, name)].map(escapeCommandValue)
  // An address of three words. Blanks within them are escaped here, and once more with the whole address.
  const url = `cid=${place.channelId} path=${folder} name=${told}`
  await addSong(session, botId, { url, type: 'channel' })
  session.service.pushEvent(t('musicBots.fileAdded', { name }), 'info')
}

async function addSong(
  session: Session,
  botId: string,
  song: { url: string; type: 'url' | 'channel' },
): Promise<void> {
  const playlistId = requirePlaylistOf(session, botId)
  const client = session.service.requireConnectedClient()
  const values = { playlist_id: playlistId, ...song }
  await client.execCommand('playlistsongadd', values)
  // Without `force`, a playlist that is already kept would not be read again. A load that is
  // already running is joined, not repeated. A refused read does not fail the adding.
  await ensureDuradAroPlaylist(session, playlistId, { force: true })
}

export async function removeBotSong(
  session: Session,
  botId: string,
  songId: number,
): Promise<BotInfo | null> {
  // The ids are text because the same object serves as command values and as the row that
  // removePlaylistEntry parses.
  const song = { playlist_id: String(requirePlaylistOf(session, botId)), song_id: String(songId) }
  const { service } = session
  await service.requireConnectedClient().execCommand('playlistsongremove', song)
  removePlaylistEntry(session, song)
  service.pushEvent(t('musicBots.songRemoved'), 'info')
  return refreshBotInfo(session, botId)
}
