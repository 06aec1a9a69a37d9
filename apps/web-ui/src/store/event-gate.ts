import type { EventChannel } from '@brondal/shared/messages/index.ts'

let reads = 0
let held: { name: EventChannel; handle(): void }[] = []

/** Handles an event now, or after the reads that are under way: it is newer than what they will answer. */
export function handleInOrder(name: EventChannel, handle: () => void): void {
  if (reads === 0) {
    handle()
    return
  }
  // An older list would show people a tab once more that they have left.
  if (name === 'connection.tabsChanged') held = held.filter((event) => event.name !== name)
  held.push({ name, handle })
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
      for (const { handle } of events) handle()
    }
  }
}
