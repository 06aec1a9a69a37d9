import type { ServerNicknameTargetType } from '@brondal/shared/server-nicknames/records.ts'

export type Account = {
  id: number
  username: string
  /** May be empty. Nobody has checked it. */
  email: string
  passwordHash: string
  /** Only the device knows the key itself. */
  authKeys: readonly { device: string; hash: string }[]
  /** Where they have logged in, the newest first. */
  places?: readonly string[]
  isStaff: boolean
  isPremium: boolean
  badges: readonly { id: number; redeemedAt: string }[]
  /** The ids of the badges in the slots. */
  equipped: readonly number[]
}

export type Nickname = {
  id: number
  accountId: number
  nickname: string
  targetType: ServerNicknameTargetType
  host: string
  port: number
  lastUsedAt: number
}

/** Everybody loads the hosts of all nicknames, and behind a "%" an address may go on without end. */
export const LONGEST_HOST = 253

/** What outlasts the server. All in it is a `record`, and tells by itself that it has changed. */
export type Lasting = {
  /** By their ids. */
  accounts: Map<number, Account>
  /** By their names in small letters. */
  nicknames: Map<string, Nickname>
}

export const newLasting = (): Lasting => ({ accounts: new Map(), nicknames: new Map() })
