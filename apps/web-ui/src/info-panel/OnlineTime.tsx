import type { UserInfo } from '@brondal/shared/info-panel/records.ts'
import { useEffect, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { formatOnlineDuration } from './client-texts.ts'

/** How long somebody has been there, counted on every second. */
export function OnlineTime({ user: { lastConnectedAt = 0, onlineSince } }: { user: UserInfo }) {
  const t = useT()
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    if (lastConnectedAt === 0) return
    const timer = setInterval(() => setNow(Date.now()), 1000)
    return () => clearInterval(timer)
  }, [lastConnectedAt])
  return lastConnectedAt === 0 ? onlineSince : formatOnlineDuration(now / 1000 - lastConnectedAt, t)
}
