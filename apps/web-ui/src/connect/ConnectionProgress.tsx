import { inRoughTime } from '@brondal/shared/i18n/rough-time.ts'
import { useEffect, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { getIntlLocale } from '../i18n/language.ts'
import { connectionText } from '../status-bar/status-text.ts'
import { useClientStore } from '../store/client-store.ts'
import './server-state.css'

const LOOK_EVERY_MS = 250

/** How a connection comes about, or comes back by itself, and the way to stop that. */
export function ConnectionProgress() {
  const t = useT()
  const isReconnecting = useClientStore((state) => state.connectionState === 'reconnecting')
  const status = useClientStore((state) => connectionText(state, t))
  const seconds = useSecondsUntil(
    useClientStore(({ nextAttempts, activeConnectionId }) => nextAttempts[activeConnectionId ?? ''] ?? 0),
  )
  const later = inRoughTime(seconds, getIntlLocale())
  const nextAttempt = later ? `${status} ${later}` : t('connection.nextAttemptIn', { seconds })
  const { disconnect } = useClientStore.getState()
  return (
    <div className="notice panel server-state">
      <h1>{isReconnecting ? t('disconnect.notice.lostTitle') : status}</h1>
      {isReconnecting && <p>{seconds > 0 ? nextAttempt : status}</p>}
      <button type="button" onClick={() => disconnect().catch(() => {})}>
        {t(isReconnecting ? 'disconnect.cancelReconnect' : 'common.cancel')}
      </button>
    </div>
  )
}

function useSecondsUntil(time: number): number {
  const [now, setNow] = useState(() => performance.now())
  useEffect(() => {
    const timer = setInterval(() => setNow(performance.now()), LOOK_EVERY_MS)
    return () => clearInterval(timer)
  }, [])
  return Math.max(0, Math.round((time - now) / 1000))
}
