import type { music as german } from '../de/music.ts'

export const music: Record<keyof typeof german, string> = {
  'duradAro.trackCount.one': '1 track',
  'musicBots.created': 'Music bot created',
  'musicBots.deleted': 'Music bot deleted',
  'musicBots.fileAdded': 'File “{name}” added to the bot’s playlist',
  'musicBots.gone': 'This music bot is gone',
  'musicBots.noPlaylist': 'This music bot has no playlist',
  'musicBots.noPlaylistId': 'The server has not said which playlist it created',
  'musicBots.notFollowed': 'The server doesn’t tell what the bot plays: {reason}',
  'musicBots.notRead': 'Could not load what the bot plays: {reason}',
  'musicBots.playlistCreated': 'Playlist created',
  'musicBots.playlistDeleted': 'Playlist deleted',
  'musicBots.playlistNotFollowed': 'The server doesn’t tell of new songs: {reason}',
  'musicBots.playlistNotRead': 'Could not load the playlist: {reason}',
  'musicBots.settingsSaved': 'Bot settings saved',
  'musicBots.songAdded': 'Song added to the bot’s playlist',
  'musicBots.songRemoved': 'Song removed from the playlist',
  'musicBots.untitled': 'Track {id}',
}
