const SPEECH_OPEN_PROBABILITY = 0.7
const SPEECH_KEEP_PROBABILITY = 0.4
const SPEECH_HOLD_SECONDS = 0.4

/**
 * Opens with a strong sign of speech, and closes when even weak ones have been missing for a moment: so it stays open
 * between two words.
 */
export class SpeechGate {
  readonly #openFrom: number
  readonly #keepFrom: number
  readonly #holdSeconds: number
  #isOpen = false
  #silentSeconds = 0

  constructor(
    openFrom = SPEECH_OPEN_PROBABILITY,
    keepFrom = SPEECH_KEEP_PROBABILITY,
    holdSeconds = SPEECH_HOLD_SECONDS,
  ) {
    this.#openFrom = openFrom
    this.#keepFrom = keepFrom
    this.#holdSeconds = holdSeconds
  }

  /** Takes the sign of the next block, and answers whether that may be sent. */
  update(sign: number, frameSeconds: number): boolean {
    if (sign >= (this.#isOpen ? this.#keepFrom : this.#openFrom)) {
      this.#isOpen = true
      this.#silentSeconds = 0
    } else if (this.#isOpen) {
      this.#silentSeconds += frameSeconds
      if (this.#silentSeconds >= this.#holdSeconds) this.reset()
    }
    return this.#isOpen
  }

  reset(): void {
    this.#isOpen = false
    this.#silentSeconds = 0
  }
}
