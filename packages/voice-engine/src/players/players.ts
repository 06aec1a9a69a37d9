import { type ClientPlayback, type HeardFrame, PlayerState } from '../messages.ts'
import type { Player, Players, SoundCore } from '../sound.ts'
import { MAX_PACKET_BYTES } from './decoder.ts'
import { isVoicePlaybackOff } from './playback-switch.ts'
import { createPlayer } from './player.ts'

/** A server can invent people who are never introduced. */
const MAX_STRANGERS = 50
/** Nobody understands more people at the same time, and each costs time. */
const MAX_VOICES = 100

type Introduction = { playback: ClientPlayback; linesRead: number }

/** Everybody on the bound server who can be heard. */
export function createPlayers(core: SoundCore) {
  const introductions = new Map<number, Introduction>()
  /** Those who have been introduced and said something. */
  const players = new Map<number, Player>()
  /** Those who have said something and wait for their introduction. */
  const strangers = new Map<number, Player>()
  /** The line of the server's news that told of the last leaving with a client id. */
  const leavings = new Map<number, number>()
  const isAlwaysDeafened = isVoicePlaybackOff()
  let isDeafened = isAlwaysDeafened

  function setPlayback(player: Player, { playback }: Introduction): void {
    player.setPlayback(isDeafened ? { ...playback, volume: 0 } : playback)
  }

  function meet(clientId: number): Player {
    const player = createPlayer(core, clientId)
    const introduction = introductions.get(clientId)
    if (introduction) {
      players.set(clientId, player)
      setPlayback(player, introduction)
    } else {
      if (strangers.size === MAX_STRANGERS) close(strangers, strangers.keys().next().value!)
      strangers.set(clientId, player)
    }
    return player
  }

  function introduce(clientId: number, playback: ClientPlayback, linesRead: number): void {
    if (linesRead < (leavings.get(clientId) ?? 0)) return
    const introduction = { playback, linesRead }
    introductions.set(clientId, introduction)
    const player = players.get(clientId) ?? strangers.get(clientId)
    if (!player) return
    strangers.delete(clientId)
    players.set(clientId, player)
    setPlayback(player, introduction)
  }

  return {
    register_client: introduce,
    register_clients(playbacks, linesRead) {
      for (const [clientId, playback] of playbacks) introduce(clientId, playback, linesRead)
    },

    unregister_client(clientId) {
      introductions.delete(clientId)
      // A stranger stays: that is somebody else, who has the id since.
      close(players, clientId)
    },

    unregisterAll() {
      for (const player of [...players.values(), ...strangers.values()]) player.close()
      for (const all of [introductions, players, strangers, leavings]) all.clear()
    },

    set_deafened(deafened) {
      isDeafened = deafened || isAlwaysDeafened
      for (const [clientId, player] of players) setPlayback(player, introductions.get(clientId)!)
    },

    heard(frame) {
      if (!isSpeech(frame)) return
      const player = players.get(frame.clientId) ?? strangers.get(frame.clientId) ?? meet(frame.clientId)
      if (player.state === PlayerState.STOPPED && core.speakers.size >= MAX_VOICES) return
      player.receive(frame)
    },

    left(clientId, line) {
      close(players, clientId)
      close(strangers, clientId)
      // Whoever has the id since may have been introduced before this arrives.
      if ((introductions.get(clientId)?.linesRead ?? 0) >= line) return
      introductions.delete(clientId)
      leavings.set(clientId, line)
    },
  } satisfies Players
}

function close(players: Map<number, Player>, clientId: number): void {
  players.get(clientId)?.close()
  players.delete(clientId)
}

/** What other codecs have packed would be noise. */
function isSpeech({ codec, data }: HeardFrame): boolean {
  return (codec === 4 || codec === 5) && data.length <= MAX_PACKET_BYTES
}
