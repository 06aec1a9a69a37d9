/** Whoever takes up the most of what many share makes room, the oldest first. So a few people push out nothing of others. */
export function makeRoom<Entry>(
  entries: readonly Entry[],
  most: number,
  ownerOf: (entry: Entry) => unknown,
  roomOf: (entries: Entry[]) => number = ({ length }) => length,
): Entry[] {
  const kept = [...entries]
  while (roomOf(kept) > most) {
    const shares = [...Map.groupBy(kept, ownerOf).values()]
    const [oldest] = shares.reduce((largest, share) => (roomOf(share) > roomOf(largest) ? share : largest))
    kept.splice(kept.indexOf(oldest!), 1)
  }
  return kept
}
