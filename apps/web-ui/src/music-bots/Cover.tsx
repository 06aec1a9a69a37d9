import { useState } from 'react'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { Picture } from '../pictures/Picture.tsx'
import { isServerImage } from '../pictures/unasked.ts'
import { useClientStore } from '../store/client-store.ts'

/** The picture of a song. An icon stands for one that is missing, or that may not load unasked. */
export function Cover({ url = '', icon, size }: { url?: string; icon: string; size: number }) {
  const address = useClientStore(({ serverInfo }) => serverInfo?.address)
  const connectionId = useClientStore((state) => state.activeConnectionId)
  const [failedUrl, setFailedUrl] = useState('')
  if (!url || url === failedUrl || !isServerImage(url, address))
    return <SpriteIcon id={`client-${icon}`} size={size} />
  return (
    <Picture
      address={url}
      connectionId={connectionId}
      longest={64}
      draggable={false}
      onError={() => setFailedUrl(url)}
    />
  )
}
