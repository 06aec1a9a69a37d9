import { MessageChannel } from 'node:worker_threads'
import { connectPort, type FarEnd } from '@brondal/threads/port.ts'
import { startThread } from '@brondal/threads/start-thread.ts'
import type { AudioDevices } from './device.ts'
import { createLatestNews, type LatestNews } from './latest-news.ts'
import type {
  AudioNews,
  AudioThread,
  ClientPlayback,
  Opening,
  PlayerState,
  StreamStatus,
  VoiceConnection,
} from './messages.ts'
import type { createSoundLoop } from './sound-loop.ts'

/**
 * The main thread's side of the audio thread. It waits for no device: questions are answered from what the thread last
 * told, and whatever takes time returns a promise.
 */
export type AudioEngine = ReturnType<typeof createAudioEngine>

type EngineOperations = Omit<
  AudioThread,
  'bind' | 'register_client' | 'register_clients' | 'open_gate' | 'close_gate' | 'end'
> & {
  /**
   * Starts the thread, which obeys orders from then on. Settles with its first list of devices, which is empty without a
   * sound server.
   */
  initialize(): Promise<void>
  initialized(): boolean
  /** Settles once the thread has ended. After that it may be started again, with everything to be said anew. */
  finalize(): Promise<void>
  /** Answers how to hear no more. */
  on<News extends keyof AudioNews>(news: News, listener: AudioNews[News]): () => void

  available_devices(): AudioDevices
  streams(): { input: StreamStatus | null; output: StreamStatus | null }
  /** Undefined for somebody who was not introduced. */
  get_state(clientId: number): PlayerState | undefined
  get_whispering(clientId: number): boolean

  /** Speaks and listens on this server from now on; on none with null. */
  bind(connection: VoiceConnection | null): void
  register_client(clientId: number, playback: ClientPlayback): void
  register_clients(playbacks: ReadonlyMap<number, ClientPlayback>): void

  /**
   * Read it before you decide who may hear the microphone, and hand it over with the opening. Every closing and every
   * other server raises it: so what was decided before, and had to wait for something, opens nothing any more.
   */
  decision(): number
  open_gate(opening: Opening): Promise<void>
  close_gate(): void
}

/** As the sound loop obeys them, so that their names lead there. */
type Orders = Pick<AudioThread, 'bind' | 'watch_devices'> & Omit<ReturnType<typeof createSoundLoop>, 'bind'>

export function createAudioEngine() {
  const latest = createLatestNews()
  let thread: Thread | null = null
  let connection: VoiceConnection | null = null
  let closings = 0

  /** Without a thread nobody obeys: all is said anew to the next one. */
  const tell = () => thread?.audio.tell
  function ask(): FarEnd<Orders>['ask'] {
    if (!thread) throw new Error('The audio engine is not running.')
    return thread.audio.ask
  }
  const linesRead = () => connection?._voice_connection.lines_read ?? 0

  return {
    initialize() {
      thread ??= startAudio(latest, () => {
        thread = null
        connection?._voice_connection.connect_audio(null)
        connection = null
      })
      return thread.ready
    },
    initialized: () => thread?.isReady() ?? false,
    async finalize() {
      await thread?.end()
    },

    on: latest.on,
    available_devices: latest.devices,
    streams: latest.streams,
    get_state: (clientId) => latest.player(clientId)?.state,
    get_whispering: (clientId) => latest.player(clientId)?.isWhispering ?? false,

    watch_devices: () => tell()?.watch_devices(),
    set_capture_backend: (backend) => tell()?.set_capture_backend(backend),
    set_playback_backend: (backend) => tell()?.set_playback_backend(backend),
    set_capture_device: async (id) => ask().set_capture_device(id),
    set_playback_device: async (id) => ask().set_playback_device(id),
    set_master_volume: (volume) => tell()?.set_master_volume(volume),
    configure_listening: (settings) => tell()?.configure_listening(settings),

    bind(to) {
      connection?._voice_connection.connect_audio(null)
      connection = to
      closings += 1
      latest.forgetAll()
      const voices = to && thread ? new MessageChannel() : null
      tell()?.bind(voices?.port1 ?? null, closings)
      if (voices) to?._voice_connection.connect_audio(voices.port2)
    },
    register_client(clientId, playback) {
      latest.introduce(clientId)
      tell()?.register_client(clientId, playback, linesRead())
    },
    register_clients(playbacks) {
      for (const clientId of playbacks.keys()) latest.introduce(clientId)
      tell()?.register_clients(playbacks, linesRead())
    },
    unregister_client(clientId) {
      latest.forget(clientId)
      tell()?.unregister_client(clientId)
    },
    set_deafened: (isDeafened) => tell()?.set_deafened(isDeafened),

    decision: () => closings,
    open_gate: async (opening) => ask().open_gate(opening, linesRead()),
    close_gate() {
      closings += 1
      tell()?.close_gate(closings)
    },
    configure_microphone: (settings) => tell()?.configure_microphone(settings),
    set_encoder_codec: (...sound) => tell()?.set_encoder_codec(...sound),
    start_level_meter: async (deviceId) => ask().start_level_meter(deviceId),
    stop_level_meter: () => tell()?.stop_level_meter(),

    playback_sound: async (...sound) => ask().playback_sound(...sound),
    transmit_sound: async (sound) => ask().transmit_sound(sound),
    stop_transmit_sound: () => tell()?.stop_transmit_sound(),
    start_recording: async () => ask().start_recording(),
    stop_recording: async () => ask().stop_recording(),
  } satisfies EngineOperations
}

type Thread = ReturnType<typeof startAudio>

function startAudio({ news, on, silence }: LatestNews, ended: () => void) {
  const { worker, end } = startThread(new URL('audio-thread.ts', import.meta.url), 'audio')
  const audio = connectPort<Orders>(worker, news)
  const ready = Promise.withResolvers<void>()
  const exited = Promise.withResolvers<void>()
  let isReady = false
  const stopWaiting = on('devices_changed', () => {
    isReady = true
    stopWaiting()
    ready.resolve()
  })

  worker.on('error', (error) => console.error('[native-voice] the audio thread has failed:', error))
  worker.on('exit', () => {
    stopWaiting()
    ended()
    silence()
    ready.reject(new Error('The audio thread has ended.'))
    exited.resolve()
  })

  return {
    audio,
    ready: ready.promise,
    isReady: () => isReady,
    async end(): Promise<void> {
      // Its answer may come after its end.
      if (isReady) audio.ask.end().catch(() => {})
      else end()
      await exited.promise
    },
  }
}
