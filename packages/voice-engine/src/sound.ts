import type { NativeAudioBackend } from '@brondal/shared/audio/records.ts'
import type { MonoSoundMode } from '@brondal/shared/audio/voice-options.ts'
import type { Block, Fill, OpenSoundSystem, Stream } from './device.ts'
import type {
  AudioNews,
  AudioThread,
  ClientPlayback,
  DeviceOrders,
  HeardFrame,
  MicrophoneOrders,
  PlayerOrders,
  PlayerState,
  RecordingOrders,
  SoundOrders,
  SpokenFrame,
  TransmittedSound,
  VoiceListener,
  VoiceSender,
} from './messages.ts'

/**
 * The parts of the audio thread, as they see each other. `sound-loop.ts` joins them, without a thread: its time passes
 * with the blocks of its devices, and on devices in memory ten minutes take seconds.
 *
 *     microphone → level meter → echo canceller ─→ noise, gain, voice activation → gate → encoder → `say`
 *                                     ↑          ↘ recording        sounds for others ↗
 *     speakers  ←  master volume  ← ──┴─ everything in `speakers`: people, sounds
 *
 * Each part is made of the core, and obeys its orders of the main thread itself. Nothing here allocates for each block.
 */
export type SoundCore = {
  /** In milliseconds, from the clock of the devices. Nobody here asks the system for the time. */
  now(): number
  news: AudioNews
  /** To the bound server; without one nobody gets it. */
  say(frame: SpokenFrame): void

  /** All that is heard in the speakers. Whatever is added wakes them. */
  speakers: Set<Source>
  /** What is mixed into speech: sounds/ puts it there, and microphone/ takes it away once it has ended. */
  transmitted: (Pick<TransmittedSound, 'audience' | 'muteMic'> & { source: Source }) | null
  /** Whoever hears all that comes in and goes out, such as a recording. They keep the speakers awake. */
  taps: Set<Tap>
  runSpeakers(): void
  restSpeakers(): void

  /** The microphone runs until the signal. Settles when it does, and fails when it cannot. */
  runMicrophone(until: AbortSignal): Promise<void>
  /** Another one than that which people speak into, for its level. */
  openInput(deviceId: string, hear: (block: Block) => void): Promise<Stream>
}

export type Source = {
  /** Adds its next 10 ms to the block. False when it has ended with them: nobody asks again. */
  mix(block: Block): boolean
  /** Both sides sound the same. It may be played by speakers of its own. */
  readonly isMono?: boolean
}

export type Tap = {
  /** The own microphone without the echo of the speakers, whether or not it is sent. */
  hearMicrophone?(block: Readonly<Block>): void
  /** Before the master volume. */
  hearSpeakers?(block: Readonly<Block>): void
}

/** players/player.ts: one person's jitter buffer and decoder. */
export type Player = Source & {
  receive(frame: HeardFrame): void
  /** Plays nothing before the first call. */
  setPlayback(playback: ClientPlayback): void
  readonly state: PlayerState
  readonly isWhispering: boolean
  close(): void
}

/** players/players.ts */
export type Players = PlayerOrders & Pick<VoiceListener, 'heard' | 'left'> & { unregisterAll(): void }
/** microphone/microphone.ts. Whoever has left is no longer among those whom it speaks to. */
export type Microphone = MicrophoneOrders &
  Pick<VoiceListener, 'left' | 'set_speech_size'> & { hear(block: Block): void }
/** sounds/sounds.ts */
export type Sounds = SoundOrders
/** recording/recording.ts */
export type Recording = RecordingOrders
/** devices/streams.ts: which devices are open, and whether their blocks come. */
export type Streams = DeviceOrders &
  Pick<SoundCore, 'runSpeakers' | 'restSpeakers' | 'runMicrophone' | 'openInput'> & {
    /** Where mono voices are heard when there are more than two speakers. */
    setMonoSound(mode: MonoSoundMode): void
    close(): Promise<void>
  }

export type StreamsNeeds = {
  news: AudioNews
  hear(block: Block): void
  fill: Fill
  loadBackend(backend: NativeAudioBackend): Promise<OpenSoundSystem>
}

/** sound-loop.ts. The thread gives it a port's far end as `voices`, a test whatever it likes. */
export type SoundLoop = Omit<AudioThread, 'bind' | 'watch_devices'> &
  VoiceListener & { bind(voices: VoiceSender | null, closing: number): void }
