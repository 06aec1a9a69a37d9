import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useClientStore } from './client-store.ts'

/** Writes into the event log why something was refused, and which permission is missing. */
export function reportFeatureActionError(error: unknown, permission: string): void {
  const text = errorText(error)
  const isForbidden = /insufficient client permissions|unzureichende client-berechtigungen/i.test(text)
  const notice = isForbidden ? `Dafür fehlt dir das Recht „${permission}“.` : text
  useClientStore.getState().pushLocalEvent(notice, 'warn')
}
