const KNOWN_FROM_PACKETS = 50
/** Of what was counted before. */
const KEPT = 0.8
const MOST_USUAL = 0.2
const FOLLOW = 0.05

/** How much of what is sent gets lost, and whether that is because it is too much. */
export function createLosses() {
  let came = 0
  let lost = 0
  /** What a line loses by itself, whatever it has to carry. */
  let usual = 0
  let isAfterStep = false

  return {
    get usual() {
      return usual
    },
    came(): void {
      came += 1
    },
    lost(): void {
      lost += 1
    },
    /** From now on less is sent, or more. */
    restart(): void {
      came = 0
      lost = 0
      isAfterStep = true
    },
    /** What the line doesn't lose by itself. */
    judge(): number {
      if (came + lost < KNOWN_FROM_PACKETS) return 0
      const share = lost / (came + lost)
      // What fewer pictures don't help against, people may as well have.
      const isKnown = isAfterStep || share < usual
      usual = Math.min(MOST_USUAL, isKnown ? share : usual + (share - usual) * FOLLOW)
      isAfterStep = false
      came *= KEPT
      lost *= KEPT
      return share - usual
    },
  }
}
