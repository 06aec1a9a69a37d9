/*
 * Keeps one player per playback id and hands each incoming packet to the right one. A player is
 * made by the first packet and released after a long silence or on close, while its settings stay
 * in their own map and are given to the next player made for that id. People can therefore be set
 * before they speak.
 */
import {
  createPlayer,
  MAX_BUFFER_FRAMES,
  type OpenVoice,
  type Player,
  type PlayerSettings,
} from './player.ts'
import { FRAME_DURATION_S } from './voice-format.ts'

/**
 * Checked every third of this, so a silent player goes after 30 to 40 seconds. Packets of muted
 * people don't count as a sign of life.
 */
const CLIENT_RELEASE_MS = 30_000
/** A server can invent tens of thousands of people, and each takes memory. */
const MOST_PEOPLE = 200
const LOUDEST = 4
const UNCHANGED: PlayerSettings = { muted: false, volume: 1, targetBufferFrames: 5 }

/** Plays the voices of all people at once, each as loud as people have set them. */
export function createPlayback(openVoice: () => Promise<OpenVoice>) {
  const players = new Map<number, Player>()
  /** They outlast the silence of whom they are for. */
  const settings = new Map<number, PlayerSettings>()
  const resting = setInterval(releaseSilentClients, CLIENT_RELEASE_MS / 3)

  function releaseSilentClients(): void {
    for (const [id, player] of players) if (player.silentSinceMs() > CLIENT_RELEASE_MS) release(id)
  }

  function release(playbackId: number): void {
    players.get(playbackId)?.release()
    players.delete(playbackId)
  }

  const settingsOf = (playbackId: number) => settings.get(playbackId) ?? UNCHANGED

  function change(playbackId: number, changes: Partial<PlayerSettings>): void {
    const changed = { ...settingsOf(playbackId), ...changes }
    settings.set(playbackId, changed)
    players.get(playbackId)?.change(changed)
  }

  return {
    playFrame(playbackId: number, packet: Uint8Array): void {
      let player = players.get(playbackId)
      // At the limit newcomers go unheard, but whoever already has a player goes on.
      if (packet.length === 0 || (!player && players.size >= MOST_PEOPLE)) return
      player ??= createPlayer(openVoice, settingsOf(playbackId))
      players.set(playbackId, player)
      player.receive(packet)
    },
    setClientMuted: (playbackId: number, muted: boolean) => change(playbackId, { muted }),
    setClientVolume: (playbackId: number, volumePercent: number) =>
      change(playbackId, { volume: between(0, volumePercent / 100, LOUDEST) }),
    setClientLatencyMs(playbackId: number, latencyMs: number): void {
      // With frames of 20 ms, 40 ms gives 2 frames; 0 ms is raised to 1.
      const frames = Math.round(latencyMs / 1000 / FRAME_DURATION_S)
      change(playbackId, { targetBufferFrames: between(1, frames, MAX_BUFFER_FRAMES) })
    },
    close(): void {
      clearInterval(resting)
      for (const id of players.keys()) release(id)
    },
  }
}

const between = (lowest: number, value: number, highest: number) => Math.max(lowest, Math.min(value, highest))
