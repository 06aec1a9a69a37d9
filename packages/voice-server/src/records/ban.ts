/** Keeps out whoever has this name, unique id or address. */
export type Ban = {
  id: number
  name?: string
  uid?: string
  address?: string
  reason: string
  /** Empty for the server itself. */
  invokerName: string
  invokerUid: string
  createdAt: number
  /** Milliseconds since the epoch. */
  until: number
}

/** Somebody whom a ban has kept out. */
export type StoppedAttempt = {
  banId: number
  nickname: string
  uid: string
  address: string
  timestamp: number
}
