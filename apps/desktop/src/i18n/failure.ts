import type { TextKey, TextParams } from '@brondal/shared/i18n/translator.ts'
import { t } from './app-locale.ts'

/**
 * A failure that people read, in the language that they have chosen. The program knows it by its key, in the pages
 * too: words say nothing to a program, and change with the language.
 */
export class Failure extends Error {
  readonly key: TextKey

  constructor(key: TextKey, params?: TextParams, options?: ErrorOptions) {
    super(t(key, params), options)
    this.key = key
  }
}
