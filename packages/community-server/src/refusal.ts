import type { TextParams } from '@brondal/shared/i18n/translator.ts'
import type { SentenceKey } from './sentences.ts'

/** Ends a request with a sentence that its sender gets to read. */
export class Refusal extends Error {
  readonly key: SentenceKey
  readonly params?: TextParams
  readonly status: number

  constructor(key: SentenceKey, params?: TextParams, status = 400) {
    super(key)
    this.key = key
    this.params = params
    this.status = status
  }
}
