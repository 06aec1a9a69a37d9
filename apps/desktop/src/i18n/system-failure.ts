import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { t } from './app-locale.ts'
import { Failure } from './failure.ts'

const REASONS: Record<string, TextKey> = {
  ENOSPC: 'system.diskFull',
  EDQUOT: 'system.diskFull',
  ENOENT: 'system.missing',
  ENOTDIR: 'system.missing',
  EACCES: 'system.noAccess',
  EPERM: 'system.noAccess',
  EROFS: 'system.noAccess',
  EBUSY: 'system.inUse',
  ETXTBSY: 'system.inUse',
  EIO: 'system.diskFaulty',
}

/** Why something has failed, as a part of a sentence. The system's own words are English, and quote whole paths. */
export function reasonOf(error: unknown): string {
  const { code } = Object(error)
  if (typeof code !== 'string') return errorMessage(error)
  const reason = REASONS[code]
  return reason ? t(reason) : code
}

/** What people read of a failure that nobody has put into words before. */
export function inOurWords(error: unknown): unknown {
  const isOfSystem = Object(error).syscall !== undefined
  return isOfSystem ? new Failure('system.failed', { reason: reasonOf(error) }, { cause: error }) : error
}
