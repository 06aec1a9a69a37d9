import type { VoiceConnection } from '@brondal/voice-engine/messages.ts'

/** A value of a command row on its way to the server: booleans travel as 1 and 0. */
export type CommandValue = string | number | boolean
export type CommandRow = Record<string, CommandValue>

/** A row as the server sent it. The module may hand over other types; the client makes them text. */
export type ReceivedRow = Record<string, unknown>

/**
 * What our own module says where others have a sentence: why it could not connect or send, and why a connection has
 * ended. The client puts it into words.
 */
export type ModuleCode =
  | 'command too long'
  | 'connection refused'
  | 'invalid port'
  | 'no answer'
  | 'no voice server'
  | 'unknown host'
  | 'unreachable'
  | 'connection lost'
  | 'lost in sleep'
  | 'network changed'
  | 'frame too long'
  | 'idle timeout'
  | 'not a voice connection'
  | 'too slow to read'

export type ConnectOptions = {
  remote_host: string
  remote_port: number
  /** Milliseconds. */
  timeout: number
  /** The private key in its stored text form. */
  identity_key?: string
  teamspeak: false
  /** Called once: 0 when commands can be sent, else a code for `error_message`. */
  callback(error: number): void
}

/** With what our own module has for the voice engine. On other modules pages play the voices. */
export type ServerConnection = CommandConnection & Partial<VoiceConnection>

type CommandConnection = {
  /**
   * Our own module tells more when this has been dealt with. Whoever has not done so on returning calls `later`, and
   * then what it answers.
   */
  callback_command(command: string, args: ReceivedRow | ReceivedRow[], later?: () => () => void): void
  /** Our own module tells voices only if this is set: the voice engine gets them without it. */
  callback_voice_data(bytes: Uint8Array, clientId: number, codec: number, isWhisper?: boolean): void
  /** The reason is a sentence or a `ModuleCode`, too. */
  callback_disconnect(reason?: string): void
  /**
   * Our own module tells when the server gives no sign of life any more, and when it does again. What it says while we are
   * behind may have happened long ago.
   */
  callback_silence?(isSilent: boolean, isBehind: boolean): void
  connect(options: ConnectOptions): void
  /** Our own module tells which of the host's addresses has answered. */
  remote_address?: string
  /** A sentence, or a `ModuleCode`. */
  error_message(code: number): string
  /** Throws a `ModuleCode` when the command cannot be sent. */
  send_command(name: string, rows: CommandRow[], switches: string[]): void
  send_voice_data(bytes: Uint8Array, codec: number, whisper: boolean): void
  disconnect(reason: string, callback: () => void): void
  /** The voice side of the connection. */
  _voice_connection?: {
    /** Where whispers go from now on. */
    set_whisper_list?(clientIds: number[], channelIds: number[]): void
  }
}

/** The part of the module's audio engine that chooses its backends, before the engine starts. */
type AudioBackends = {
  initialized(): boolean
  set_capture_backend?(mode: string): void
  set_playback_backend?(mode: string): void
}

/** `vavevoved_connection.node` */
export type ConnectionModule = {
  spawn_server_connection(): ServerConnection
  destroy_server_connection(connection: ServerConnection): void
  /** True for our own module: its servers name an error by its number, and the client has the words. */
  errors_are_numbers?: boolean
  /** True for our own module: it passes on no challenge but those that were made for the very connection. */
  challenges_are_bound?: boolean
  audio?: AudioBackends
}
