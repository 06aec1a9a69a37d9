import { connect as connectSecurely, type TLSSocket } from 'node:tls'
import type {
  CommandRow,
  ConnectionModule,
  ConnectOptions,
  ModuleCode,
  ServerConnection,
} from '@brondal/native-bridge/connection-module.ts'
import { decodeCommand, encodeCommand } from '@brondal/voice-server/link/command-text.ts'
import { connectionMark, ENCRYPTION, SHARED_WORD } from '@brondal/voice-server/link/encryption.ts'
import { Frame, frame, type Link, openLink } from '@brondal/voice-server/link/link.ts'

/** What a connect can fail with. Its place in the list, from 1, is the error's number. */
const FAILURES = [
  'unreachable',
  'connection refused',
  'unknown host',
  'invalid port',
  'no answer',
  'no voice server',
] as const satisfies ModuleCode[]
type Failure = (typeof FAILURES)[number]

const FAILURE_OF_SYSTEM_CODE: Record<string, Failure> = {
  ECONNREFUSED: 'connection refused',
  ENOTFOUND: 'unknown host',
  EAI_AGAIN: 'unknown host',
  ECONNRESET: 'no voice server',
  EPROTO: 'no voice server',
}
/** Servers send long lists in pieces. A frame of rows without end would take all memory there is. */
const MOST_BYTES_PER_FRAME = 256 * 1024

class Connection implements ServerConnection {
  callback_command: ServerConnection['callback_command'] = () => {}
  callback_voice_data: ServerConnection['callback_voice_data'] = () => {}
  callback_disconnect: ServerConnection['callback_disconnect'] = () => {}
  _voice_connection = {
    set_whisper_list: (clientIds: number[], channelIds: number[]) => {
      this.#whisperTargets = whisperTargets(clientIds, channelIds)
    },
  }

  #socket: TLSSocket | undefined
  #link: Link | undefined
  #whisperTargets = whisperTargets([], [])
  #onClosed: () => void = () => {}

  connect({ remote_host: host, remote_port: port, timeout, callback }: ConnectOptions): void {
    let answered = false
    const answer = (failure?: Failure) => {
      if (answered) return
      answered = true
      clearTimeout(timer)
      if (failure) this.#socket?.destroy()
      callback(failure ? FAILURES.indexOf(failure) + 1 : 0)
    }
    const timer = setTimeout(answer, timeout, 'no answer')
    if (!Number.isInteger(port) || port < 1 || port > 65535) {
      setImmediate(answer, 'invalid port')
      return
    }

    const socket = connectSecurely({
      ...ENCRYPTION,
      host,
      port,
      pskCallback: () => ({ psk: SHARED_WORD, identity: '' }),
      checkServerIdentity: () => undefined,
    })
    this.#socket = socket
    socket.on('error', (error: NodeJS.ErrnoException) => {
      const isTls = error.code?.startsWith('ERR_SSL')
      answer(isTls ? 'no voice server' : (FAILURE_OF_SYSTEM_CODE[error.code ?? ''] ?? 'unreachable'))
    })
    socket.on('close', () => answer('unreachable'))
    socket.on('secureConnect', () => {
      this.#link = this.#openLink(socket)
      answer()
    })
  }

  error_message(code: number): string {
    return FAILURES[code - 1] ?? ''
  }

  send_command(name: string, rows: CommandRow[], switches: string[]): void {
    this.#link?.sendCommand(encodeCommand(name, rows, switches))
  }

  send_voice_data(bytes: Uint8Array, codec: number, whisper: boolean): void {
    const head = Buffer.of(codec)
    const data = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength)
    this.#link?.sendVoice(
      whisper ? frame(Frame.whisper, this.#whisperTargets, head, data) : frame(Frame.voice, head, data),
    )
  }

  disconnect(reason: string, callback: () => void): void {
    if (!this.#link || this.#socket?.destroyed) {
      this.destroy()
      setImmediate(callback)
      return
    }
    this.#onClosed = callback
    this.#link.sendCommand(encodeCommand('clientdisconnect', [{ reasonmsg: reason.slice(0, 255) }]))
    this.#link.end()
  }

  destroy(): void {
    this.#socket?.destroy()
  }

  #openLink(socket: TLSSocket): Link {
    const mark = connectionMark(socket)
    const hear = (body: Buffer) => {
      if (body.length >= 5) this.callback_voice_data(body.subarray(5), body.readUInt32BE(), body[4]!)
    }
    return openLink(
      socket,
      {
        command: (line) => {
          const { name, rows } = decodeCommand(line)
          // Signing a challenge that was made for another connection would lend our identity to this server.
          if (name === 'handshakeidentityproof' && !rows[0]?.message?.endsWith(mark)) socket.destroy()
          else this.callback_command(name, rows.length === 1 ? rows[0]! : rows)
        },
        voice: hear,
        whisper: hear,
        closed: (reason) => {
          this.callback_disconnect(reason)
          this.#onClosed()
        },
      },
      () => MOST_BYTES_PER_FRAME,
    )
  }
}

/** The list stands at the front of every whisper frame: a count of each kind, then the ids. */
function whisperTargets(clientIds: number[], channelIds: number[]): Buffer {
  const list = Buffer.alloc(4 + 4 * (clientIds.length + channelIds.length))
  list.writeUInt16BE(clientIds.length, 0)
  list.writeUInt16BE(channelIds.length, 2)
  for (const [position, id] of [...clientIds, ...channelIds].entries())
    list.writeUInt32BE(id, 4 + 4 * position)
  return list
}

export const spawn_server_connection: ConnectionModule['spawn_server_connection'] = () => new Connection()

export const destroy_server_connection: ConnectionModule['destroy_server_connection'] = (connection) => {
  if (connection instanceof Connection) connection.destroy()
}

export const errors_are_numbers: ConnectionModule['errors_are_numbers'] = true
