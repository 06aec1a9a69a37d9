const REMEMBERED = 1024
export const LEFT_OUT = -1

/**
 * Numbers what somebody gets, so that nothing seems to be missing where something was left out. `size` is how many
 * numbers there are before they begin again.
 */
export function createRenumbering(size: number) {
  const ring = size - 1
  const places = new Int32Array(REMEMBERED).fill(LEFT_OUT)
  let newest = 0
  let next = 0

  const isAhead = (number: number) => ((number - newest - 1) & ring) < size / 2

  return {
    isAhead,
    /** Begins anew at this number, which nobody has seen: after a pause, or with another stream. */
    restart(number: number): void {
      places.fill(LEFT_OUT)
      newest = (number - 1) & ring
    },
    /** A number for something that comes besides. */
    add(): number {
      const place = next
      next = (next + 1) & ring
      return place
    },
    /**
     * The number under which this one goes on. Those that are missing keep their places, and what comes late gets the
     * place that was kept for it, wanted or not.
     */
    take(number: number, isWanted: boolean): number {
      if (!isAhead(number)) {
        return ((newest - number) & ring) < REMEMBERED ? places[number % REMEMBERED]! : LEFT_OUT
      }
      const ahead = (number - newest) & ring
      // After a leap nobody waits for what lies between.
      if (ahead >= REMEMBERED) places.fill(LEFT_OUT)
      else {
        for (let step = 1; step < ahead; step += 1) {
          places[((newest + step) & ring) % REMEMBERED] = next
          next = (next + 1) & ring
        }
      }
      newest = number
      const place = isWanted ? next : LEFT_OUT
      places[number % REMEMBERED] = place
      if (isWanted) next = (next + 1) & ring
      return place
    },
  }
}
