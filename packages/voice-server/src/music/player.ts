import { createBudget } from '@brondal/shared/budget.ts'
import type { Playlist, Song } from '../records/playlist.ts'
import { FRAME_MS } from '../studio/sound.ts'
import type { Playing } from '../studio/studio.ts'
import { hasListeners } from '../voice.ts'
import { sayInChannel } from '../world/conversations.ts'
import type { Player } from '../world/music.ts'
import { tell, watchersOf } from '../world/notify.ts'
import type { Client, World } from '../world/world.ts'
import { createBotVoice } from './bot-voice.ts'
import { type Ending, perform } from './performance.ts'
import { currentSong, removeSong, songTexts } from './playlists.ts'
import { createSongOrder } from './song-order.ts'

export const PlayerState = { asleep: 0, loading: 1, playing: 2, paused: 3, stopped: 4 } as const
type State = (typeof PlayerState)[keyof typeof PlayerState]

/** In a row. */
const MOST_FAILURES = 5

export function createPlayer(world: World, client: Client, playlist: Playlist): Player {
  const voice = createBotVoice(world, client)
  const order = createSongOrder(playlist)
  let state: State = PlayerState.asleep
  let positionMs = 0
  let playing: Playing | undefined
  /** Everybody who sees the bot is told of them. */
  const titles = createBudget(5, 0.2)
  /** So are they of each song that follows by itself, and some last no longer than a blink. */
  const endings = createBudget(10, 0.5)
  let stationTitle = ''
  let announced: Song | undefined
  let failures = 0
  let isHeard = false

  const player: Player = {
    row: () => ({ ...placeRow(), ...stateRow(), ...songTexts(currentSong(playlist)) }),

    play() {
      if (!playing) begin()
    },
    pause() {
      if (playing) halt(PlayerState.paused)
    },
    stop,
    skip: (direction) => choose(order.neighbour(direction)),
    seekBy(distanceMs) {
      // A live stream has only one place.
      if (durationMs() === 0) return
      const wanted = positionMs + distanceMs
      if (playing && wanted >= durationMs()) {
        goOn()
        return
      }
      positionMs = Math.max(0, Math.min(wanted, durationMs() - 1000))
      if (playing) begin()
      else show()
    },
    choose,
    drop(song) {
      const next = order.neighbour(1)
      removeSong(world, playlist, song)
      if (song.id === playlist.currentSongId) choose(next === song ? undefined : next)
    },
    setVolume(volume) {
      client.properties.player_volume = volume.toFixed(2)
      playing?.setVolume(volume)
      show()
    },
    show,
  }
  show()
  return player

  function choose(song: Song | undefined): void {
    playlist.currentSongId = song?.id ?? 0
    positionMs = 0
    if (playing) begin()
    else show()
  }

  function begin(): void {
    endSound()
    const song = currentSong(playlist)
    if (!song) {
      stop()
      return
    }
    order.begins(song)
    state = PlayerState.loading
    isHeard = hasListeners(client)
    const volume = Number(client.properties.player_volume)
    const setting = { fromMs: positionMs, volume, isHeard }
    playing = perform(world, song, { ...setting, played, onTitle, ended, failed: stop })
    show()
    if (song !== announced && client.properties.client_flag_notify_song_change === '1') say(`♪ ${song.title}`)
    announced = song
  }

  function ended(how: Ending): void {
    if (!endings.spend()) stop()
    else if (how === 'is over') goOn()
    else if (how === 'has broken off') begin()
    else giveUp()
  }

  function onTitle(title: string): void {
    if (title === stationTitle || !titles.spend()) return
    stationTitle = title
    show()
  }

  function played(count: number, packet: Uint8Array | null): void {
    positionMs += FRAME_MS
    failures = 0
    if (packet) voice.say(count, packet)
    if (hasListeners(client) !== isHeard) {
      isHeard = !isHeard
      playing?.setHeard(isHeard)
    }
    if (state === PlayerState.loading) {
      state = PlayerState.playing
      show()
    }
  }

  function goOn(): void {
    const song = currentSong(playlist)
    const next = order.next()
    if (next) choose(next)
    else stop()
    if (song && song !== next && playlist.deletesPlayed) player.drop(song)
  }

  /** What was there when somebody added it may be gone. */
  function giveUp(): void {
    failures += 1
    say(`“${currentSong(playlist)?.title}” cannot be played at the moment.`)
    const next = order.neighbour(1)
    if (failures < Math.min(MOST_FAILURES, playlist.songs.length)) choose(next)
    else stop()
  }

  /** An invisible sign keeps the titles of others from being read as markup. */
  function say(text: string): void {
    sayInChannel(world, client.channel, client, text.replaceAll('[', '[\u2060'))
  }

  function stop(): void {
    positionMs = 0
    failures = 0
    halt(PlayerState.stopped)
  }

  function halt(reason: State): void {
    endSound()
    state = reason
    show()
  }

  function endSound(): void {
    playing?.stop()
    playing = undefined
    stationTitle = ''
    voice.pause()
  }

  function durationMs(): number {
    return currentSong(playlist)?.durationMs ?? 0
  }

  function placeRow() {
    return {
      bot_id: client.person.databaseId,
      player_replay_index: positionMs,
      player_buffered_index: durationMs(),
      player_max_index: durationMs(),
      player_seekable: durationMs() > 0,
    }
  }

  function stateRow() {
    return {
      player_state: state,
      player_volume: client.properties.player_volume!,
      player_title: stationTitle,
      client_playlist_id: playlist.id,
    }
  }

  /** Everybody sees it in the tree. What a song is called can be long, and is told once. */
  function show(): void {
    const song = songTexts(currentSong(playlist))
    const isTold = client.properties.song_id === String(song.song_id)
    const news = { ...stateRow(), ...(!isTold && song) }
    for (const [key, value] of Object.entries(news)) client.properties[key] = String(value)
    tell(watchersOf(world, client.channel), 'notifyclientupdated', { clid: client.id, ...news })
    const followers = [...world.clients.values()].filter(
      ({ follows, hidden }) => follows.has(client) && !hidden.has(client.channel),
    )
    tell(followers, 'notifymusicplayerinfo', { ...placeRow(), ...news })
  }
}
