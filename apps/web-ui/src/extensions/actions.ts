import { errorKey } from '@brondal/shared/errors/error-text.ts'
import { useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import type { ExtensionActions } from '../store/extension-kind.ts'

/** What happens on the page right now, and what failed last. */
export function useExtensionActions(): ExtensionActions & { error?: string } {
  const t = useT()
  const [busy, setBusy] = useState<readonly string[]>([])
  const [error, setError] = useState<string>()
  return {
    error,
    isBusy: (what) => busy.includes(what),
    async run(what, failed, work) {
      setBusy((all) => [...all, what])
      setError(undefined)
      try {
        await work()
      } catch (failure) {
        // People have closed the dialog that asks for a file.
        if (errorKey(failure) !== 'soundpack.importCancelled') setError(Object(failure).message || t(failed))
      } finally {
        // The same may have begun twice.
        setBusy((all) => all.toSpliced(all.indexOf(what), 1))
      }
    },
  }
}
