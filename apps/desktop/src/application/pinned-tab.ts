import { AsyncLocalStorage } from 'node:async_hooks'

/** The tab that the running work is for. It follows every promise and timer that the work sets off. */
export const pinnedTab = new AsyncLocalStorage<string>()

/** For what outlives the request that causes it. */
export function withoutPin<Result>(work: () => Result): Result {
  return pinnedTab.run('', work)
}
