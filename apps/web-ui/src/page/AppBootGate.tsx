import { type ReactNode, useEffect, useState } from 'react'
import { isBrondalAvailable } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'

const API_WAIT_TIMEOUT_MS = 2500
const API_CHECK_EVERY_MS = 16

/** Holds the main view back until the page can reach the main process, which may come a moment after the page. */
export function AppBootGate({ children }: { children: ReactNode }) {
  const [ready, setReady] = useState(isBrondalAvailable)
  const [timedOut, setTimedOut] = useState(false)

  useEffect(() => {
    if (ready) return
    const check = setInterval(() => {
      if (isBrondalAvailable()) setReady(true)
    }, API_CHECK_EVERY_MS)
    const timeout = setTimeout(() => setTimedOut(true), API_WAIT_TIMEOUT_MS)
    return () => {
      clearInterval(check)
      clearTimeout(timeout)
    }
  }, [ready])

  if (ready) return children
  return timedOut && <ApiMissing />
}

function ApiMissing() {
  const t = useT()
  return (
    <main className="notice">
      <h1>{t('api.missingTitle')}</h1>
      <p>
        {t('api.missingHint')} <code>npm start</code>
      </p>
      <p>{t('api.missingBrowserNote')}</p>
    </main>
  )
}
