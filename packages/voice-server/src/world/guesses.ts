import { Refusal } from '../errors.ts'
import { passwordFits } from '../passwords.ts'
import { spenderOf } from './people.ts'
import type { Client, World } from './world.ts'

/** Whether somebody knows a password. After too many wrong ones even the right one has to wait. */
export function knowsPassword(world: World, client: Client, password: string, hash: string): boolean {
  if (hash === '') return true
  // Nothing typed is no guess: this is how clients find out that there is a password.
  if (password === '') return false
  const guesses = world.guesses(spenderOf(client))
  if (guesses.left() < 1) throw new Refusal('flooding')
  const fits = passwordFits(password, hash)
  if (!fits) guesses.spend()
  return fits
}
