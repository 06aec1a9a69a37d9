import { useState } from 'react'
import { isServerImage } from '../chat/server-image.ts'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useClientStore } from '../store/client-store.ts'

/** The picture of a song. An icon stands for one that is missing, or that may not load unasked. */
export function Cover({ url = '', icon, size }: { url?: string; icon: string; size: number }) {
  const address = useClientStore(({ serverInfo }) => serverInfo?.address)
  const [failedUrl, setFailedUrl] = useState('')
  if (!url || url === failedUrl || !isServerImage(url, address))
    return <SpriteIcon id={`client-${icon}`} size={size} />
  return (
    <img src={url} alt="" draggable={false} referrerPolicy="no-referrer" onError={() => setFailedUrl(url)} />
  )
}
