import type { MessagePort } from 'node:worker_threads'
import type { NativeAudioBackend } from '@brondal/shared/audio/records.ts'
import type { VoiceActivationMode } from '@brondal/shared/audio/voice-activation.ts'
import type { MonoSoundMode } from '@brondal/shared/audio/voice-options.ts'
import type { AudioDevices } from './device.ts'
import type { VoiceCounters } from './voice-counters.ts'

/**
 * What the three threads of voice say to each other. Each message is a method that the other end of a port has
 * (`connectPort`), so a test calls it directly.
 *
 *     main thread ──── decides ────→ audio thread     AudioThread, and back AudioNews
 *          ↑                            ↑ ↓
 *          └─ who is heard ── link thread ┘            VoiceListener, and back VoiceSender
 *
 * Messages of one port arrive in their order. Between two ports there is none, and the main thread may be busy for a
 * quarter of a second. These rules hold all the same:
 *
 * - Speech leaves only through the gate, which stands last before the encoder. Closing it takes effect with the next
 *   block, whatever else is waiting or being opened. An opening names the decision that it follows: when the gate has
 *   been closed since, it opens nothing. Another server closes it, too.
 * - Each frame names the people that it is for. A frame whose people have gone reaches nobody, and never the channel.
 * - Nobody is played whom the main thread has not introduced. Until then their frames wait.
 * - Servers give a client id out again. Whoever has it after a leaving is somebody else: an introduction or a whisper
 *   that was meant for the one before counts for nothing.
 */

// ── The main thread tells the audio thread ──────────────────────────────────

/** devices/streams.ts. What people say, hear and record goes on through every change of devices. */
export type DeviceOrders = {
  /** Its devices are told from now on. The open ones stay until others are set. */
  set_capture_backend(backend: NativeAudioBackend): void
  set_playback_backend(backend: NativeAudioBackend): void
  /**
   * The microphone runs only while something needs it. Fails as `openInput` does, and keeps the last device then. With
   * null there is none.
   */
  set_capture_device(id: string | null): Promise<void>
  set_playback_device(id: string | null): Promise<void>
}

/** How one person sounds here: from 0, which is not even decoded, to 4. Without a latency it adapts to their line. */
export type ClientPlayback = {
  volume: number
  latencyMs: number | null
  /** Before that they are made as loud as all others. */
  isLevelled?: boolean
  /** Where they are heard: from -1, which is left, to 1. Without it both sides get what came. */
  pan?: number
}

/** players/players.ts */
export type PlayerOrders = {
  /**
   * Introduces somebody, or changes how they sound. `linesRead` is how much of the server's news that builds on: see
   * `VoiceListener.left`.
   */
  register_client(clientId: number, playback: ClientPlayback, linesRead: number): void
  /** The same for many at once: people may move all the time. */
  register_clients(playbacks: ReadonlyMap<number, ClientPlayback>, linesRead: number): void
  unregister_client(clientId: number): void
  /** Silences all people at once. Sounds of the application go on. */
  set_deafened(isDeafened: boolean): void
}

/** The own channel, or those whom a whisper is for. */
export type Audience = 'channel' | { clientIds: number[]; channelIds: number[] }

export type Opening = {
  audience: Audience
  /** The number of the last closing that was known when this was decided. */
  decision: number
}

export type MicrophoneSettings = {
  /** 0 to 3. */
  volume: number
  /** Without it everything is sent while the gate is open. The threshold is a level from 0 to 100. */
  voiceActivation: { mode: VoiceActivationMode; threshold: number } | null
  /** From 0, which is off, to 100. */
  noiseSuppressionStrength: number
  autoGain: boolean
  echoCancellation: boolean
}

/** microphone/microphone.ts */
export type MicrophoneOrders = {
  configure_microphone(settings: MicrophoneSettings): void
  /** 4 is for voices, 5 for music. The bits are those of a second. */
  set_encoder_codec(codec: 4 | 5, bitrate: number): void
  /**
   * Starts the microphone, too. Fails when that does; the gate is open even so, and speech follows as soon as there is
   * a microphone. A new audience counts from the next frame on.
   */
  open_gate(opening: Opening, linesRead: number): Promise<void>
  close_gate(closing: number): void
  /** Of the microphone that runs, else of the given one. The levels come as `level`. */
  start_level_meter(deviceId: string): Promise<void>
  stop_level_meter(): void
}

export type TransmittedSound = {
  file: string
  /** 0 to 1. */
  volume: number
  hearLocal: boolean
  muteMic: boolean
  /** Whom it is for while the gate is closed. While that is open, it goes where speech goes. */
  audience: Audience
}

/** sounds/sounds.ts */
export type SoundOrders = {
  /** Settles when the file begins to sound. Unless it may overlap, a file that still sounds does not begin again. */
  playback_sound(file: string, volume: number, mayOverlap?: boolean): Promise<void>
  /** Takes the place of the last one. Settles when it begins; `transmit_sound_ended` follows. */
  transmit_sound(sound: TransmittedSound): Promise<void>
  stop_transmit_sound(): void
}

/** What people hear beside voices and sounds. */
export type ListeningSettings = {
  /** When their own microphone opens and closes, and when somebody else's does. */
  ownClicks: boolean
  otherClicks: boolean
  /** Null is none. */
  comfortNoiseDb: number | null
  /** Where voices are heard when there are more than two speakers. */
  monoSound: MonoSoundMode
}

/** recording/recording.ts */
export type RecordingOrders = {
  /** Hands over each second as `recorded`, and with the stop what is left. */
  start_recording(): Promise<void>
  stop_recording(): Promise<void>
}

export type AudioThread = DeviceOrders &
  PlayerOrders &
  MicrophoneOrders &
  SoundOrders &
  RecordingOrders & {
    /** From now on changes of the devices are told at once. Otherwise that takes a moment while nothing sounds. */
    watch_devices(): void
    /** 0 to 1, for all that sounds. */
    set_master_volume(volume: number): void
    configure_listening(settings: ListeningSettings): void
    /**
     * The server that people speak and listen on from now on, by the port to its connection; none without one. Whoever
     * was introduced on the last one goes, and so does a transmitted sound. Counts as a closing of the gate.
     */
    bind(voices: MessagePort | null, closing: number): void
    /** Closes the devices. The thread then ends by itself: ended from outside, it could take the program with it. */
    end(): Promise<void>
  }

// ── The audio thread tells the main thread ──────────────────────────────────

export const PlayerState = { BUFFERING: 0, PLAYING: 1, STOPPING: 2, STOPPED: 3 } as const
export type PlayerState = (typeof PlayerState)[keyof typeof PlayerState]

/** An open device. It is `stalled` when it should run and no blocks come. */
export type StreamStatus = { deviceId: string; state: 'resting' | 'running' | 'stalled' }

export type AudioNews = {
  devices_changed(devices: AudioDevices): void
  /** Null without an open device: nobody can be heard then, or nobody hears us. */
  streams_changed(input: StreamStatus | null, output: StreamStatus | null): void
  player_changed(clientId: number, state: PlayerState, isWhispering: boolean): void
  /** Whether speech really leaves: the gate is open, the microphone runs, and voice activation lets it through. */
  own_talking(isTalking: boolean): void
  /** 0 to 100, at most ten times a second. */
  level(percent: number): void
  /** The microphone runs, and has given nothing but zeros for ten seconds. Told again only after a sound. */
  microphone_silent(): void
  transmit_sound_ended(): void
  /** 16 bit, 48,000 Hz, left and right in turns. */
  recorded(samples: Int16Array): void
  /** How many more there are, at most once a second. */
  counted(more: Partial<VoiceCounters>): void
  /** What a thread writes to its console reaches no log file. */
  logged(level: 'info' | 'warn' | 'error', text: string): void
}

// ── The link thread and the audio thread, for as long as a server is bound ──

type Frame = {
  codec: number
  /** In steps of 20 ms, from 0 to 65,535 and on from 0. It runs on through pauses: so a pause is none lost. */
  count: number
  /** Without data it ends what was said. */
  data: Uint8Array
}
export type HeardFrame = Frame & {
  clientId: number
  isWhisper: boolean
  /** By which it came to this program. On a stream, one lost packet holds up all that follow. */
  road: 'datagram' | 'stream'
}
export type SpokenFrame = Frame & { audience: Audience }

/** The link thread tells the audio thread. The port closes with the connection. */
export type VoiceListener = {
  /** Each frame once, by whichever road it came first. */
  heard(frame: HeardFrame): void
  /**
   * Somebody left the server's view with this line of its news, counted from 1. The main thread may read it much later,
   * and what it says about that client id before having read so far is about the one who left.
   */
  left(clientId: number, line: number): void
  /** How much of its usual size speech has from now on: all of it, unless the line carries less. */
  set_speech_size(share: number): void
}

/** The audio thread tells the link thread, which puts the count in front of the data. */
export type VoiceSender = { say(frame: SpokenFrame): void }

// ── The link thread and the main thread, where voice is concerned ───────────

/** What a server connection of our own module offers beside its commands. Answers are what its thread last told. */
export type VoiceConnection = {
  /** At most ten times a second for each person, and in order with the server's news. */
  callback_voice_heard(clientId: number, isWhisper: boolean): void
  /** In microseconds. */
  current_ping(): number
  statistics(): { voice_bytes_received: number; voice_bytes_send: number }
  _voice_connection: {
    /** Where voices go and speech comes from. First it gets the leavings that the main thread has yet to read of. */
    connect_audio(voices: MessagePort | null): void
    /** How many lines of the server's news the main thread has dealt with. */
    readonly lines_read: number
  }
}
