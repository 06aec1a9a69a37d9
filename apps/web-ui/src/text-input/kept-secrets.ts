import { useEffect, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'

/** For people who give a password away for good, and would wonder tomorrow. Undefined when it is kept. */
export function useForgetsSecrets(): string | undefined {
  const t = useT()
  const [isKept, setKept] = useState(true)
  useEffect(() => {
    brondalInvoke('app.keepsSecrets').then(setKept, () => {})
  }, [])
  return isKept ? undefined : t('settings.secretsForgotten')
}
