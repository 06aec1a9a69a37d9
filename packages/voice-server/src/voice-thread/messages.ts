import type { LineKeys } from '@brondal/voice-link/datagrams/seal.ts'
import type { Family, Place } from './many-at-once.ts'

// What the main thread and the voice thread say to each other.

/** What decides whom somebody hears, and who hears them. */
export type Presence = {
  channelId: number
  /** Music bots don't make a crowd. */
  isPerson: boolean
  talkPower: number
  /** What the channel asks of those who want to be heard in it. */
  neededTalkPower: number
  isDeaf: boolean
  /** Those of one crowd share the ears of each channel. */
  crowd: string
}

/** A client's datagrams since the last time. */
export type LineFigures = {
  clientId: number
  sent: { packets: number; bytes: number }
  received: { packets: number; bytes: number }
  /** How much gets lost on the way to the client and from there, from 0 to 1. */
  lossShares: { there: number; here: number }
}

/** A frame for clients who are on the stream. */
export type StreamFrame = { frame: Uint8Array; clientIds: number[] }

export type VoiceThread = {
  /** The port of the streams. Where it is taken, voice goes by the streams alone. */
  listen(family: Family, place: Place): void
  client_changed(id: number, presence: Presence): void
  client_left(id: number): void
  /** Datagrams with these keys are this client's. */
  connect_line(id: number, keys: LineKeys): void
  /** Among so many people, only those are heard who have any talk power at all. 0 for never. */
  crowd_changed(people: number): void
  /** A frame that came by the stream. */
  hear(id: number, body: Uint8Array, isWhisper: boolean): void
  /** What a music bot plays. */
  play(id: number, body: Uint8Array): void
}

export type VoiceThreadNews = {
  pass_on(frames: StreamFrame[]): void
  /** Who hears a whisper to these: the numbers of clients and of channels, then their ids. */
  find_whisper_listeners(id: number, targets: Uint8Array): Promise<number[]>
  /** At most once a second for each who speaks. */
  spoke(id: number): void
  whispered_to_nobody(id: number): void
  measured(lines: LineFigures[]): void
  logged(text: string): void
}
