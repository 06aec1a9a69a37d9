import { createNetworkBudgets, networksOf } from '@brondal/serving/networks.ts'
import { createBudgets } from '@brondal/shared/budget.ts'
import { Refusal } from '../refusal.ts'

/** The rest of the program needs threads, too. */
const AT_ONCE = 3
/** Nobody waits longer than two seconds, even on a slow computer. */
const MOST_WAITING = 20

export type Attempts = ReturnType<typeof createAttempts>

type Waiting = { left: number; begin(): void; refuse(error: Error): void }

/** Passwords cost work, and whoever sends one could be guessing. */
export function createAttempts() {
  /** What an address has left of logins and new accounts. */
  const turns = createNetworkBudgets(30, 0.1)
  /** Enough for a LAN party. Each is kept for ever, so nobody may open them without end. */
  const newAccounts = createNetworkBudgets(100, 1 / 600)
  /** For each account. Everybody waits for a signature, and a program needs one a day. */
  const renewals = createBudgets(30, 0.1)
  /** Everybody has some for each account, so that no stranger can lock its owner out. */
  const ownGuesses = createBudgets(5, 1 / 3_600)
  /** Beyond that, all of them together have these. */
  const commonGuesses = createBudgets(50, 1 / 60)
  /** Where the owner of an account has been before (`places.ts`), nobody from elsewhere uses up what there is for it. */
  const ownersTurns = createBudgets(30, 0.1)
  /** Owners come first, but not a crowd of accounts that somebody has opened for that. */
  const firstTurns = createNetworkBudgets(30, 0.1)
  const ownersGuesses = createBudgets(20, 1 / 300)
  const waiting: Waiting[] = []
  let running = 0

  function next() {
    const first = waiting.shift()
    if (first) first.begin()
    else running -= 1
  }

  function turn(left: number): Promise<void> {
    if (running < AT_ONCE) {
      running += 1
      return Promise.resolve()
    }
    return new Promise((begin, refuse) => {
      // Those who have tried least come first, and of them the newest: a crowd that came before keeps nobody out.
      const place = waiting.findIndex((other) => other.left <= left)
      waiting.splice(place < 0 ? waiting.length : place, 0, { left, begin, refuse })
      if (waiting.length > MOST_WAITING) waiting.pop()!.refuse(new Refusal('account.tooManyAttempts'))
    })
  }

  return {
    newAccounts,
    renewals,

    /** Does what takes a password, as soon as it is this address's turn. */
    async inTurn<Result>(
      address: string,
      work: () => Promise<Result>,
      ownersPlace?: string,
    ): Promise<Result> {
      const budget = ownersPlace ? ownersTurns(ownersPlace) : turns(address)
      if (!budget.spend()) throw new Refusal('account.tooManyAttempts')
      const first = ownersPlace ? firstTurns(address) : budget
      await turn(ownersPlace && first.spend() ? Number.POSITIVE_INFINITY : first.left())
      try {
        return await work()
      } finally {
        next()
      }
    },

    /**
     * Undefined when no guess is left. A right password is none: whoever had it takes the guess back. The name counts,
     * whether there is such an account or not: the answer must not tell.
     */
    guess(account: string, address: string, ownersPlace?: string): { takeBack(): void } | undefined {
      const budget = [
        ...(ownersPlace ? [ownersGuesses(ownersPlace)] : []),
        ownGuesses(`${account} ${networksOf(address).at(-1)!.name}`),
        commonGuesses(account),
      ].find((one) => one.spend())
      return budget && { takeBack: () => void budget.spend(-1) }
    },
  }
}
