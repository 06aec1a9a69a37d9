import type { AudioDevices } from './device.ts'
import { type AudioNews, PlayerState, type StreamStatus } from './messages.ts'

type Streams = { input: StreamStatus | null; output: StreamStatus | null }
type Listener = (...told: never[]) => void

/** What the audio thread last told, and all who want to hear of it. */
export function createLatestNews() {
  const listeners = new Map<keyof AudioNews, Set<Listener>>()
  const players = new Map<number, { state: PlayerState; isWhispering: boolean }>()
  let devices: AudioDevices = { inputs: [], outputs: [] }
  let streams: Streams = { input: null, output: null }

  function tell<Name extends keyof AudioNews>(name: Name, ...told: Parameters<AudioNews[Name]>): void {
    for (const listener of listeners.get(name) ?? []) {
      try {
        ;(listener as (...told: unknown[]) => void)(...told)
      } catch (error) {
        // The others still want to know.
        console.error(`[native-voice] a listener of ${name} has failed`, error)
      }
    }
  }

  const news: AudioNews = {
    devices_changed(to) {
      devices = to
      tell('devices_changed', to)
    },
    streams_changed(input, output) {
      streams = { input, output }
      tell('streams_changed', input, output)
    },
    player_changed(clientId, state, isWhispering) {
      // News of somebody on the server before may still be on its way.
      if (!players.has(clientId)) return
      players.set(clientId, { state, isWhispering })
      tell('player_changed', clientId, state, isWhispering)
    },
    own_talking: (isTalking) => tell('own_talking', isTalking),
    level: (percent) => tell('level', percent),
    microphone_silent: () => tell('microphone_silent'),
    transmit_sound_ended: () => tell('transmit_sound_ended'),
    recorded: (samples) => tell('recorded', samples),
    counted: (more) => tell('counted', more),
    logged(level, text) {
      console[level](text)
      tell('logged', level, text)
    },
  }

  return {
    news,
    on<Name extends keyof AudioNews>(name: Name, listener: AudioNews[Name]): () => void {
      const all = listeners.get(name) ?? new Set()
      listeners.set(name, all.add(listener))
      return () => void all.delete(listener)
    },
    devices: () => devices,
    streams: () => streams,
    player: (clientId: number) => players.get(clientId),

    introduce(clientId: number): void {
      if (!players.has(clientId)) players.set(clientId, { state: PlayerState.STOPPED, isWhispering: false })
    },
    forget: (clientId: number) => players.delete(clientId),
    forgetAll: () => players.clear(),

    /** The thread has gone, and tells nothing any more. */
    silence(): void {
      news.own_talking(false)
      for (const clientId of players.keys()) news.player_changed(clientId, PlayerState.STOPPED, false)
      players.clear()
      news.streams_changed(null, null)
    },
  }
}
export type LatestNews = ReturnType<typeof createLatestNews>
