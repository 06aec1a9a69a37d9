import type { ErrorName } from '../errors.ts'

// What the server and the relay say to each other.

/** 2 is a camera and 3 a screen, as in what clients hear of a stream. */
export type Media = 2 | 3
export const SCREEN_SOUND = 4

/** What somebody shares, as the page sends it. */
export type Shared = {
  /** The server's own number for it. It stays when the page has to connect anew. */
  id: number
  clientId: number
  media: Media
  ssrc: number
  /** 0 without sound. */
  soundSsrc: number
  /** Bits per second. */
  bitrate: number
}

/** What can go wrong is answered by the name of the refusal that people get to read. */
export type VideoRelay = {
  /** Where pages reach the relay. */
  listen(host: string, port: number): Promise<number>
  /** The answer to how a client's page describes its connection. `address` is where it reaches the server. */
  describe(clientId: number, sdp: string, address: string): Promise<{ sdp: string } | ErrorName>
  /** The client's page has gone, and whatever it saw and sent with it. */
  forget(clientId: number): void
  /** Also when the page sends it differently from now on. */
  share(shared: Shared): Promise<ErrorName | undefined>
  stop(id: number): void
  /** Also before it is shared: after the death of a relay, viewers may be back first. */
  watch(clientId: number, id: number): Promise<ErrorName | undefined>
  leave(clientId: number, id: number): void
}

export type VideoRelayNews = {
  /** The page gets to see or hear this client in the stream from now on. 0 for nobody. */
  assigned(clientId: number, ssrc: number, sharerId: number, media: number): void
  /** Much more has come of it than was agreed. */
  overloaded(id: number): void
  logged(text: string): void
}
