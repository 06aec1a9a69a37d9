import type {
  CommandRow,
  ConnectionModule,
  ConnectOptions,
  ModuleCode,
  ServerConnection,
} from '@brondal/native-bridge/connection-module.ts'
import type { Audience, VoiceConnection } from '@brondal/voice-engine/messages.ts'
import { decodeCommand, encodeCommand } from '@brondal/voice-link/command-text.ts'
import { whenDone } from '@brondal/voice-link/link.ts'
import { FAILURES, type Failure, type ServerFigures, type ServerNews, type ServerOrders } from './messages.ts'
import { openServer } from './thread.ts'

/** A longer command would end the connection. */
const MOST_BYTES_PER_COMMAND = 250 * 1024
const LONGEST_FAREWELL = 255

/** What the main thread has of a server. The socket is in the link thread. */
class Connection implements ServerConnection, VoiceConnection {
  callback_command: ServerConnection['callback_command'] = () => {}
  callback_voice_heard: VoiceConnection['callback_voice_heard'] = () => {}
  callback_disconnect: ServerConnection['callback_disconnect'] = () => {}
  callback_silence: NonNullable<ServerConnection['callback_silence']> = () => {}
  remote_address: string | undefined
  readonly _voice_connection = {
    lines_read: 0,
    connect_audio: (voices: Parameters<ServerOrders['connect_audio']>[0]) => {
      if (this.#server) this.#server.connect_audio(voices)
      else voices?.close()
    },
    set_whisper_list: (clientIds: number[], channelIds: number[]) => {
      this.#whisperList = { clientIds, channelIds }
    },
  }

  #server: ServerOrders | undefined
  #isConnected = false
  #linesToReport = 0
  #figures: ServerFigures = { pingMs: 0, voiceBytesReceived: 0, voiceBytesSent: 0 }
  #whisperList: Audience = { clientIds: [], channelIds: [] }
  #hearVoice: ServerConnection['callback_voice_data'] | undefined
  #onClosed: () => void = () => {}

  connect({ remote_host: host, remote_port: port, timeout: timeoutMs, callback }: ConnectOptions): void {
    let hasAnswered = false
    const answer = (failure?: Failure) => {
      if (hasAnswered) return
      hasAnswered = true
      this.#isConnected = !failure
      callback(failure ? FAILURES.indexOf(failure) + 1 : 0)
    }
    if (!Number.isInteger(port) || port < 1 || port > 65535) setImmediate(answer, 'invalid port')
    // The system refuses to look it up.
    else if (host.includes('\0')) setImmediate(answer, 'unknown host')
    else this.#server = openServer({ host, port, timeoutMs }, this.#news(answer))
    if (this.#hearVoice) this.#server?.hear_voices()
  }

  #news(answer: (failure?: Failure) => void): ServerNews {
    return {
      connected: (failure, address) => {
        this.remote_address = address
        answer(failure)
      },
      command: (line) => {
        const { name, rows } = decodeCommand(line)
        whenDone(
          (later) => this.callback_command(name, rows.length === 1 ? rows[0]! : rows, later),
          () => this.#noteRead(),
        )
      },
      voice: (...voice) => this.#hearVoice?.(...voice),
      voice_heard: (clientId, isWhisper) => this.callback_voice_heard(clientId, isWhisper),
      measured: (figures) => {
        this.#figures = figures
      },
      silence_changed: (...silence) => this.callback_silence(...silence),
      disconnected: (reason) => this.#end(reason),
    }
  }

  #noteRead(): void {
    this._voice_connection.lines_read += 1
    this.#linesToReport += 1
    if (this.#linesToReport > 1) return
    queueMicrotask(() => {
      this.#server?.lines_read(this.#linesToReport)
      this.#linesToReport = 0
    })
  }

  #end(reason: string): void {
    if (!this.#isConnected) return
    this.#isConnected = false
    this.callback_disconnect(reason)
    this.#onClosed()
  }

  error_message(code: number): string {
    return FAILURES[code - 1] ?? ''
  }

  send_command(name: string, rows: CommandRow[], switches: string[]): void {
    const line = encodeCommand(name, rows, switches)
    if (Buffer.byteLength(line) > MOST_BYTES_PER_COMMAND)
      throw new Error('command too long' satisfies ModuleCode)
    this.#server?.send_command(line)
  }

  send_voice_data(bytes: Uint8Array, codec: number, whisper: boolean): void {
    // A part of a buffer would go to the other thread with all of it.
    this.#server?.send_voice(new Uint8Array(bytes), codec, whisper ? this.#whisperList : 'channel')
  }

  /** Whoever wants the voices here gets them. Else they only go to the audio thread. */
  set callback_voice_data(hear: ServerConnection['callback_voice_data']) {
    this.#hearVoice = hear
    this.#server?.hear_voices()
  }

  current_ping(): number {
    return this.#figures.pingMs * 1000
  }

  statistics() {
    const { voiceBytesReceived, voiceBytesSent } = this.#figures
    return { voice_bytes_received: voiceBytesReceived, voice_bytes_send: voiceBytesSent }
  }

  disconnect(reason: string, callback: () => void): void {
    if (!this.#isConnected) {
      this.destroy()
      setImmediate(callback)
      return
    }
    this.#onClosed = callback
    this.#server?.leave(reason.slice(0, LONGEST_FAREWELL))
  }

  destroy(): void {
    this.#server?.destroy()
  }
}

export const spawn_server_connection: ConnectionModule['spawn_server_connection'] = () => new Connection()

export const destroy_server_connection: ConnectionModule['destroy_server_connection'] = (connection) => {
  if (connection instanceof Connection) connection.destroy()
}

export const errors_are_numbers: ConnectionModule['errors_are_numbers'] = true
export const challenges_are_bound: ConnectionModule['challenges_are_bound'] = true
