import { ERROR_INSUFFICIENT_PERMISSIONS } from '@brondal/shared/errors/error-codes.ts'
import { errorId, errorText } from '@brondal/shared/errors/error-text.ts'
import { t } from '../i18n/language.ts'
import type { GetClientState } from '../store/subject.ts'

/** Writes into the event log why something was refused, and which permission is missing. */
export function reportFeatureActionError(get: GetClientState, error: unknown, permission: string): void {
  const isForbidden = errorId(error) === ERROR_INSUFFICIENT_PERMISSIONS
  const text = isForbidden ? t('eventLog.missingPermission', { permission }) : errorText(error)
  get().pushLocalEvent(text, 'warn')
}
