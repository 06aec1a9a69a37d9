import { vi } from 'vitest'

/** Checks until it holds. A machine with other work may take long. */
export const soon = <Result>(check: () => Result | Promise<Result>) =>
  vi.waitFor(check, { timeout: 30_000, interval: 5 })
