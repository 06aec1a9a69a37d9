import type { Allowance } from './allowance.ts'

/**
 * The connection to one page as a line for packets: the RTP and RTCP of all that it sends and sees passes through
 * here, decrypted. Nothing outside this folder reads or writes such a packet.
 */
export type Line = {
  /** Whatever the page has sent. The packet is kept for a while, in case somebody has to get it again. */
  take(packet: Buffer): void
  /** What the page may send. All else is dropped, and whoever sends far more than was accepted is reported. */
  accept(streams: AcceptedStream[]): void
  /** Lets this page see or hear a stream of another line, under the SSRC of a section of its own, until it is ended. */
  show(stream: ShownStream): () => void
  end(): void
}

export type LineOptions = {
  /** Has to copy the packet at once: the next one is written into the same memory. */
  send(packet: Buffer): void
  /**
   * The number that the page's description gives the header extension with transport-wide numbers, from 1 to 14. Both
   * sides use no other extension, and answers leave out `extmap-allow-mixed`.
   */
  transportNumberId: number
  /** What the page has left from connections before this one. */
  share?: Allowance
  /** The page sends far more of this than was accepted, or else much that nobody has accepted. */
  overloaded(ssrc?: number): void
}

export type AcceptedStream = {
  ssrc: number
  kind: 'picture' | 'sound'
  /** Bits per second. */
  bitrate: number
}

export type ShownStream = {
  from: Line
  ssrc: number
  kind: 'picture' | 'sound'
  as: number
}
