import { withoutPin } from './pinned-tab.ts'

/** Called with a listener, it takes it on; `tell` calls them all. */
export type Listeners<Told extends unknown[] = []> = {
  (listener: (...told: Told) => void): void
  tell(...told: Told): void
}

export function listeners<Told extends unknown[]>(): Listeners<Told> {
  const all: ((...told: Told) => void)[] = []
  const add = (listener: (...told: Told) => void) => void all.push(listener)
  // What they do concerns no request, even when one caused it.
  const tell = (...told: Told) =>
    withoutPin(() => {
      for (const listener of all) listener(...told)
    })
  return Object.assign(add, { tell })
}
