/** Where the keyboard is among the tiles. Whoever is nowhere yet begins at `start`. */
export type TilePlace = number | { start: number }

/** The tile that a key leads to, or -1 for one that leads nowhere. */
export function indexForKey(
  key: string,
  from: TilePlace,
  { count, columns, rowsPerPage }: { count: number; columns: number; rowsPerPage: number },
): number {
  const page = columns * Math.max(1, rowsPerPage)
  const steps: Record<string, number> = {
    ArrowLeft: -1,
    ArrowRight: 1,
    ArrowUp: -columns,
    ArrowDown: columns,
    PageUp: -page,
    PageDown: page,
  }
  if (key === 'Home') return 0
  if (key === 'End') return count - 1
  const step = steps[key]
  if (step === undefined) return -1
  if (typeof from === 'object') return Math.min(from.start, count - 1)
  const lastRow = Math.floor((count - 1) / columns) * columns
  // From the first row nothing leads up, and from the last one nothing down.
  if ((key === 'ArrowUp' && from < columns) || (key === 'ArrowDown' && from >= lastRow)) return from
  return Math.max(0, Math.min(count - 1, from + step))
}
