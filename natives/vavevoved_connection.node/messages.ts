import type { MessagePort } from 'node:worker_threads'
import type { ModuleCode } from '@brondal/native-bridge/connection-module.ts'
import type { Audience } from '@brondal/voice-engine/messages.ts'

// What the main thread and the link thread say to each other, each server under a number of its own (numbered-port.ts).

/** What a connect can fail with. Its place in the list, from 1, is the error's number. */
export const FAILURES = [
  'unreachable',
  'connection refused',
  'unknown host',
  'invalid port',
  'no answer',
  'no voice server',
] as const satisfies ModuleCode[]
export type Failure = (typeof FAILURES)[number]

export type ServerAddress = { host: string; port: number; timeoutMs: number }
export type ServerFigures = { pingMs: number; voiceBytesReceived: number; voiceBytesSent: number }

/** The main thread tells the link thread about one server. */
export type ServerOrders = {
  send_command(line: string): void
  /** Speech that a page has encoded. */
  send_voice(data: Uint8Array, codec: number, audience: Audience): void
  /** Pages play the voices: the main thread wants them. */
  hear_voices(): void
  connect_audio(voices: MessagePort | null): void
  /** So many more lines have been dealt with. */
  lines_read(count: number): void
  /** Says goodbye. Of the server, only its end is told from then on. */
  leave(farewell: string): void
  /** Ends the connection at once. */
  destroy(): void
}

/** The link thread tells the main thread about one server. */
export type ServerNews = {
  /** Commands can be sent, and this address has answered. Or the connect has failed. */
  connected(failure?: Failure, address?: string): void
  command(line: string): void
  /** Only after `hear_voices`. */
  voice(data: Uint8Array, clientId: number, codec: number, isWhisper: boolean): void
  voice_heard(clientId: number, isWhisper: boolean): void
  measured(figures: ServerFigures): void
  /**
   * Nothing comes from the server any more, or something comes again. What it says while we are behind may have happened
   * long ago: the line was dead, or the computer asleep.
   */
  silence_changed(isSilent: boolean, isBehind: boolean): void
  /** The reason is empty when the server closed in good order. */
  disconnected(reason: string): void
}

/** Everything that concerns no server yet, or none any more. The others have numbers from 1. */
export const THREAD = 0

export type ThreadOrders = {
  open_server(number: number, address: ServerAddress): void
  end(): void
}

export type ThreadNews = {
  /** Nothing more comes of it. */
  server_gone(number: number): void
  /** There has been no server for a while. */
  idle(): void
  /** What a thread writes to its console reaches no log file. */
  failed(fault: string): void
}
