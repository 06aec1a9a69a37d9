import { passwordFits, passwordHash } from '../passwords.ts'
import type { TemporaryPassword } from '../records/temporary-password.ts'
import type { World } from './world.ts'

export function temporaryPasswordsOf(world: World): TemporaryPassword[] {
  return world.temporaryPasswords.filter(({ end }) => end > Date.now())
}

/** Clients send passwords typed or hashed. */
export function findTemporaryPassword(world: World, given: string): TemporaryPassword | undefined {
  if (given === '') return undefined
  return temporaryPasswordsOf(world).find(({ password }) => passwordFits(given, passwordHash(password)))
}
