import type { ClientPlayback } from '../messages.ts'

/** Nobody is heard on one side alone: on headphones that feels like a finger in the other ear. */
const WIDEST = 0.8

/** How loud somebody is on the left and on the right. Wherever that is, they are as loud altogether. */
export function sidesOf({ volume, pan = 0 }: Pick<ClientPlayback, 'volume' | 'pan'>) {
  if (pan === 0) return { left: volume, right: volume }
  const angle = ((1 + WIDEST * pan) * Math.PI) / 4
  return { left: volume * Math.SQRT2 * Math.cos(angle), right: volume * Math.SQRT2 * Math.sin(angle) }
}
