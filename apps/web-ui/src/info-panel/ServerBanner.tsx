import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import { type ReactNode, useEffect, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { Picture } from '../pictures/Picture.tsx'
import { isServerImage } from '../pictures/unasked.ts'
import { useSetting } from '../settings/settings.ts'
import { useViewPreferences } from '../settings/view-preferences.ts'
import { useClientStore } from '../store/client-store.ts'
import './server-banner.css'

const LONGEST_TIMER_MS = 2 ** 31 - 1

/** What belongs to the shown server, with its banner above. */
export function BelowServerBanner({ children }: { children: ReactNode }) {
  const [{ showHostBanner }] = useViewPreferences()
  const server = useClientStore(({ connectionState, serverInfo }) =>
    connectionState === 'connected' ? serverInfo : null,
  )
  const { bannerUrl = '', bannerInterval, address } = server ?? {}
  return (
    <div className="below-banner">
      {showHostBanner && server && isServerImage(bannerUrl, address) && (
        // One that could not be loaded is tried again when the server changes it.
        <ServerBanner key={`${bannerInterval} ${bannerUrl}`} {...server} bannerUrl={bannerUrl} />
      )}
      {children}
    </div>
  )
}

function ServerBanner({
  bannerUrl,
  bannerInterval = 0,
  bannerMode = 0,
  bannerLinkUrl = '',
}: ServerInfo & { bannerUrl: string }) {
  const [hasFailed, setFailed] = useState(false)
  const [askedAt, setAskedAt] = useState(Date.now)

  useEffect(() => {
    if (bannerInterval === 0) return
    const everyMs = Math.min(bannerInterval * 1000, LONGEST_TIMER_MS)
    const timer = setInterval(() => setAskedAt(Date.now()), everyMs)
    return () => clearInterval(timer)
  }, [bannerInterval])

  if (hasFailed) return null
  const image = (
    <BannerImage
      address={bannerInterval === 0 ? bannerUrl : withTimestamp(bannerUrl, askedAt)}
      onError={() => setFailed(true)}
    />
  )
  const className = `server-banner mode-${bannerMode}`
  const link = bannerLinkUrl.trim()
  if (!/^https?:\/\//i.test(link)) return <div className={className}>{image}</div>
  return (
    <button
      type="button"
      className={className}
      title={link}
      aria-label={link}
      onClick={() => brondalInvoke('app.openUrlPreview', link).catch(() => {})}
    >
      {image}
    </button>
  )
}

function BannerImage({ address, onError }: { address: string; onError(): void }) {
  const isStill = useSetting('brondal.settings.hostnameBackdrop')
  const connectionId = useClientStore((state) => state.activeConnectionId)
  return (
    <Picture
      address={address}
      connectionId={connectionId}
      longest={screen.width}
      isStill={isStill}
      hasWords
      draggable={false}
      onError={onError}
    />
  )
}

/** Another address each time, or an old image would come out of the cache. */
const withTimestamp = (url: string, time: number) => `${url}${url.includes('?') ? '&' : '?'}_ts=${time}`
