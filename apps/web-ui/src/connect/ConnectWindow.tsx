import { useEffect, useState } from 'react'
import { useI18n } from '../i18n/I18nProvider.tsx'
import { WindowTitle } from '../page/WindowTitle.tsx'
import { useClientStore } from '../store/client-store.ts'
import { ConnectForm } from './ConnectForm.tsx'

export function ConnectWindow() {
  const { t, locale } = useI18n()
  const [isReady, setReady] = useState(false)

  useEffect(() => {
    useClientStore
      .getState()
      .bootstrap()
      .catch(() => {})
      .finally(() => setReady(true))
  }, [locale])

  return (
    <main>
      <WindowTitle>{t('connect.title')}</WindowTitle>
      {isReady ? (
        <ConnectForm onClose={() => window.close()} />
      ) : (
        <p className="notice">{t('connect.loading')}</p>
      )}
    </main>
  )
}
