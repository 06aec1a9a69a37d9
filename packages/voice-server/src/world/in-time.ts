/** A clock that is set back by less only holds up the next times. */
const MOST_AHEAD_MS = 60_000

/**
 * The entries with a new one, which gets its time. People name it by that, so no two have the same. Where the clock was
 * far ahead once, the entries from then go back to now, or all later ones would have to follow them.
 */
export function addInTime<Entry extends { timestamp: number }>(
  entries: readonly Entry[],
  entry: Omit<Entry, 'timestamp'>,
): Entry[] {
  const now = Date.now()
  const lastOf = (all: readonly Entry[]) => all.at(-1)?.timestamp ?? 0
  const before =
    lastOf(entries) <= now + MOST_AHEAD_MS
      ? entries
      : entries.map((one, at) =>
          one.timestamp > now ? { ...one, timestamp: now - entries.length + at } : one,
        )
  return [...before, { ...entry, timestamp: Math.max(now, lastOf(before) + 1) } as Entry]
}
