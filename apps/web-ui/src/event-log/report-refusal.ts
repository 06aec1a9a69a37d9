import { errorKey, errorText } from '@brondal/shared/errors/error-text.ts'
import { t } from '../i18n/language.ts'
import type { GetClientState } from '../store/subject.ts'

/** Writes into the event log why something was refused, and which permission is missing. */
export function reportFeatureActionError(get: GetClientState, error: unknown, permission: string): void {
  const text = errorText(error)
  const isForbidden =
    errorKey(error) === 'channels.forbidden' || /insufficient client permissions/i.test(text)
  get().pushLocalEvent(isForbidden ? t('eventLog.missingPermission', { permission }) : text, 'warn')
}
