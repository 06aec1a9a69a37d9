let reads = 0
let held: (() => void)[] = []

/** Handles an event now, or after the reads that are under way: it is newer than what they will answer. */
export function handleInOrder(event: () => void): void {
  if (reads > 0) held.push(event)
  else event()
}

/** Reads from the main process, and stores the answers before any event that came meanwhile. */
export async function readInOrder<Result>(readAndStore: () => Promise<Result>): Promise<Result> {
  reads++
  try {
    return await readAndStore()
  } finally {
    reads--
    if (reads === 0) {
      const events = held
      held = []
      for (const event of events) event()
    }
  }
}
