import { randomBytes } from 'node:crypto'
import { Refusal } from '../errors.ts'
import type { Playlist } from '../records/playlist.ts'
import type { Properties } from '../records/properties.ts'
import { defaultChannel } from '../world/channels.ts'
import { Reason } from '../world/client-rows.ts'
import { createClient, enterServer, moveClient, removeClient } from '../world/clients.ts'
import { freeNickname } from '../world/nicknames.ts'
import { findPerson, forgetPerson } from '../world/people.ts'
import type { Channel, Client, MusicBot, World } from '../world/world.ts'
import { createPlayer } from './player.ts'
import { addPlaylist, addTunes } from './playlists.ts'

export type KeptBot = { uid: string; channelId: number; playlistId: number; properties: Properties }

/** Each takes some of a core while it plays. */
const MOST_BOTS = 32
const NAME = 'Jukebox'
/** Bots always have the floor, and no name that is banned concerns them. */
const RIGHTS = { i_client_talk_power: 2 ** 31 - 1, b_client_ignore_bans: 1 }
const LASTING = [
  'client_nickname',
  'player_volume',
  'client_is_channel_commander',
  'client_is_priority_speaker',
  'client_flag_notify_song_change',
]

/** It begins with a few tunes, and is silent until somebody presses play. */
export function addBot(world: World, channel: Channel, owner: Client | null): MusicBot {
  if (world.musicBots.size >= MOST_BOTS) throw new Refusal('tooManyBots')
  const nickname = freeNickname(world, NAME)
  const playlist = addPlaylist(world, nickname, owner)
  addTunes(world, playlist)
  const properties = { client_nickname: nickname, player_volume: '1.00', client_flag_notify_song_change: '0' }
  return enter(world, channel, playlist, { uid: randomBytes(20).toString('base64'), properties })
}

function enter(
  world: World,
  channel: Channel,
  playlist: Playlist,
  { uid, properties }: Pick<KeptBot, 'uid' | 'properties'>,
): MusicBot {
  const person = findPerson(world, uid)
  for (const [name, value] of Object.entries(RIGHTS))
    person.permissions.set(name, { value, negated: false, skip: true })
  const kind = { client_type: '4', client_type_exact: '4', client_playlist_id: String(playlist.id) }
  const client = createClient({
    person,
    channel,
    properties: { ...properties, ...kind, player_state: '0' },
    link: null,
    address: '',
  })
  enterServer(world, client)
  const player = createPlayer(world, client, playlist)
  const bot = {
    client,
    playlist,
    player,
    retreat() {
      player.stop()
      moveClient(world, client, defaultChannel(world), {
        reason: Reason.channelKick,
        message: 'channel deleted',
      })
    },
  }
  world.musicBots.set(person.databaseId, bot)
  return bot
}

export function removeBot(world: World, { client, playlist, player }: MusicBot, invoker: Client): void {
  player.stop()
  world.musicBots.delete(client.person.databaseId)
  world.playlists.delete(playlist.id)
  removeClient(world, client, { reason: Reason.serverLeft, invoker })
  forgetPerson(world, client.person.uid)
}

export function botOf({ musicBots }: World, client: Client): MusicBot | undefined {
  const bot = musicBots.get(client.person.databaseId)
  return bot?.client === client ? bot : undefined
}

export function keptBots({ musicBots }: World): KeptBot[] {
  return [...musicBots.values()].map(({ client, playlist }) => ({
    uid: client.person.uid,
    channelId: client.channel.id,
    playlistId: playlist.id,
    properties: Object.fromEntries(LASTING.map((key) => [key, client.properties[key]!])),
  }))
}

export function restoreBots(world: World, bots: KeptBot[]): void {
  for (const bot of bots) {
    const playlist = world.playlists.get(bot.playlistId)
    // Only permanent channels outlast the server.
    if (playlist) enter(world, world.channels.get(bot.channelId) ?? defaultChannel(world), playlist, bot)
  }
}
