import type { Said } from '@brondal/voice-link/datagrams/line.ts'
import type { LineFigures, Presence } from './messages.ts'

/** Someone on the server, as far as voice is concerned. */
export type Client = {
  readonly id: number
  presence: Presence
  /** When they came into the channel. */
  cameAt: number
  /** Who has none is on the stream. */
  line: ClientLine | undefined
}

/** Whom a frame is for. It stays as it is, whoever comes and goes. The speaker may be among the listeners. */
export type Audience = { speaker: Client; listeners: ReadonlySet<Client> }

/** Passes on what one client says, by whichever road and however often it comes. */
export type Speaker = {
  speak(voice: Buffer, now: number, comesAgain: boolean): void
  /** In front of the voice stand the numbers of clients and of channels that it is for, then their ids. */
  whisper(body: Buffer, now: number, comesAgain: boolean): void
  /** What a music bot plays needs no talk power and has no limit. */
  play(voice: Buffer, now: number): void
}

/** The datagrams of one client, wherever it is by now. */
export type ClientLine = {
  /** Whether voice goes there. */
  isAt(from: { address: string; port: number }): boolean
  /** Answers false for what the client has not sent, or not just now. */
  receive(datagram: Buffer, from: { address: string; port: number }, now: number): boolean
  say(said: readonly Said<Audience>[], now: number): void
  sayAgain(said: Said<Audience>, now: number): void
  /** Answers whether it needs another look. */
  look(now: number): boolean
  /** What has come and gone since the last time. */
  takeFigures(): LineFigures
}
