import { passwordFits, passwordHash } from '../passwords.ts'
import type { World } from './world.ts'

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

export function temporaryPasswordsOf(world: World): TemporaryPassword[] {
  return world.temporaryPasswords.filter(({ end }) => end > Date.now())
}

/** Clients send passwords typed or hashed. */
export function findTemporaryPassword(world: World, given: string): TemporaryPassword | undefined {
  if (given === '') return undefined
  return temporaryPasswordsOf(world).find(({ password }) => passwordFits(given, passwordHash(password)))
}
