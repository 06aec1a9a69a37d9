import type { sounds } from '@brondal/shared/i18n/sentences/de/sounds.ts'
import type { TextParams } from '@brondal/shared/i18n/translator.ts'

/**
 * Names the sentence that people read, with its values as the cause. Only the main process knows their language, and an
 * error keeps nothing else on its way there.
 */
export function unplayable(key: keyof typeof sounds, values?: TextParams): Error {
  return new Error(key, { cause: values })
}
