import { lookOf, mistakenFor } from '@brondal/serving/look-alikes.ts'
import type { Account } from '../lasting.ts'

export type Names = ReturnType<typeof createNames>

/** Finds accounts by what people call them. To go through thousands for each question would hold up everybody. */
export function createNames(accounts: Iterable<Account>) {
  /** By usernames and e-mail addresses, in small letters. */
  const bearers = new Map<string, Account>()
  const looks = new Set<string>()
  for (const account of accounts) add(account)

  function add(account: Account): void {
    for (const name of [account.username, account.email].map((text) => text.toLowerCase())) {
      // An account that has come from another server may have the same e-mail address.
      if (!bearers.has(name)) bearers.set(name, account)
    }
    looks.add(inAnyCase(lookOf(account.username)))
  }

  return {
    add,
    /** Many have no e-mail address. */
    find: (name: string): Account | undefined => (name ? bearers.get(name.toLowerCase()) : undefined),

    /** Nobody opens an account to pass for somebody else. Whoever has such a name already keeps it. */
    hasDouble(name: string): boolean {
      const look = inAnyCase(lookOf(name))
      const fits = mistakenFor(look)
      return looks.has(look) || (fits !== undefined && looks.values().some(fits))
    },
  }
}

/** A small L may stand for a capital I, and then it is one with every i. */
const inAnyCase = (look: string) => look.toLowerCase().replaceAll('l', 'i')
