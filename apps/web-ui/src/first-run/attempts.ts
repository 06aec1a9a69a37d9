import { asSentence, errorText } from '@brondal/shared/errors/error-text.ts'
import { t } from '../i18n/language.ts'

const WAITED_FOR_MS = 3000

/**
 * Nothing keeps people out of the program. What fails, or takes 3 s, says so, and whoever then asks for the same again
 * goes on without it. Answers whether it has worked.
 */
export function createAttempts() {
  let failed: unknown
  return async (subject: unknown, act: () => Promise<unknown>): Promise<boolean> => {
    if (subject === failed) return false
    try {
      await inTime(act())
      return true
    } catch (error) {
      failed = subject
      throw new Error(`${asSentence(errorText(error))} ${t('setupWizard.goOn')}`)
    }
  }
}

async function inTime(work: Promise<unknown>): Promise<void> {
  const late = Promise.withResolvers<never>()
  const timer = setTimeout(() => late.reject(new Error(t('setupWizard.slow'))), WAITED_FOR_MS)
  try {
    await Promise.race([work, late.promise])
  } finally {
    clearTimeout(timer)
  }
}
