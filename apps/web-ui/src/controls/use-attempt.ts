import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useState } from 'react'

export type Attempt = (act: () => Promise<unknown>) => Promise<void>

/** Does what people ask for. `error` says why that failed the last time, and is empty otherwise. */
export function useAttempt(): [error: string, attempt: Attempt] {
  const [error, setError] = useState('')
  return [
    error,
    async (act) => {
      try {
        await act()
        setError('')
      } catch (failure) {
        setError(errorText(failure))
      }
    },
  ]
}
