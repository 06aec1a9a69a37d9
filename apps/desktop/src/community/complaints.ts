import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import { isSilence } from './ask.ts'

/**
 * The log's view of something that is tried again and again in the background: each reason once, until it works. A
 * service that does not answer at all is in the log already.
 */
export class Complaints {
  readonly #about: string
  #last = ''

  constructor(about: string) {
    this.#about = about
  }

  failed(error: unknown): void {
    const reason = errorMessage(error)
    if (reason !== this.#last && !isSilence(error)) console.warn(`${this.#about}:`, reason)
    this.#last = reason
  }

  worked(): void {
    this.#last = ''
  }
}
