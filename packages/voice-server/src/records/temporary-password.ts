/** Opens the server for a while. Whoever has made it can read it again, to pass it on. */
export type TemporaryPassword = {
  password: string
  description: string
  creatorUid: string
  creatorName: string
  /** Milliseconds since the epoch. */
  start: number
  end: number
  /** Where it leads, 0 for nowhere. */
  channelId: number
  channelPasswordHash: string
}
