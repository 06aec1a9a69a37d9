import { isDeepStrictEqual } from 'node:util'

export type Memory = ReturnType<typeof createMemory>

/**
 * Makes a thing anew only when one of its parts has become another. What comes out alike stays the same object, so
 * two trees show what changed between them by what they do not share.
 */
export function createMemory() {
  const known = new Map<unknown, { parts: unknown[]; value: unknown; round: number }>()
  let round = 0

  return {
    recall<Value>(key: unknown, parts: unknown[], make: () => Value): Value {
      const last = known.get(key)
      if (last && areSame(last.parts, parts)) {
        last.round = round
        return last.value as Value
      }
      const made = make()
      const value = isDeepStrictEqual(made, last?.value) ? (last?.value as Value) : made
      known.set(key, { parts, value, round })
      return value
    },

    last: (key: unknown) => known.get(key)?.value,

    /** For whoever has changed a thing without its parts. */
    amend(key: unknown, value: unknown) {
      const last = known.get(key)
      if (last) last.value = value
    },

    /** Forgets what nobody has asked for since the last call. */
    endRound() {
      known.forEach((entry, key) => {
        if (entry.round !== round) known.delete(key)
      })
      round += 1
    },
  }
}

function areSame(left: unknown[], right: unknown[]): boolean {
  if (left.length !== right.length) return false
  for (let at = 0; at < left.length; at++) if (left[at] !== right[at]) return false
  return true
}
