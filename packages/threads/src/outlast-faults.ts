import { format } from 'node:util'

/** Whoever has found a way to a fault would otherwise fill the disk with what is told of it. */
const MOST_TOLD = 100

/**
 * A fault with one person must not end what all others are in the midst of. What fails again and again is told once.
 * Returns what lets faults end the process again.
 */
export function outlastFaults(tell: (fault: string) => void): () => void {
  const told = new Set<string>()
  const outlast = (error: Error) => {
    const fault = format(error)
    // Ports and sizes change each time. The lines where it happened do not.
    const kind = fault.replace(/(^ +at .*)|\d+/gm, '$1')
    if (told.has(kind) || told.size >= MOST_TOLD) return
    told.add(kind)
    tell(fault)
  }
  process.on('uncaughtException', outlast)
  return () => process.off('uncaughtException', outlast)
}
