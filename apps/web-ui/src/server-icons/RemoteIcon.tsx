/*
 * Draws an icon from an address, or from an icon id that is looked up for the active connection.
 * An id is made unsigned first, then `ServerIcon` subscribes to its image and draws a sprite, a
 * picture or nothing. Both ways end in the same picture component, whose source comes from
 * `useForumBadgeImageSrc`.
 */
import { useCallback, useSyncExternalStore } from 'react'
import { useForumBadgeImageSrc } from '../forum-badges/image-source.ts'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { Picture } from '../pictures/Picture.tsx'
import { useClientStore } from '../store/client-store.ts'
import { serverIconImage, viewServerIcon } from './shown-icons.ts'

type Look = { title?: string; size?: number }

/** An icon of a server, or the image of a badge. Nothing is shown of what cannot be loaded. */
export function RemoteIcon({
  iconId = 0,
  serverUniqueId = '',
  url,
  ...look
}: Look & { iconId?: number; serverUniqueId?: string; url?: string }) {
  if (url) return <BadgeOrRemoteImage url={url} {...look} />
  // Permissions hold icon ids as signed numbers.
  return <ServerIcon iconId={iconId >>> 0} serverUniqueId={serverUniqueId} {...look} />
}

function ServerIcon({ iconId, serverUniqueId, ...look }: Look & { iconId: number; serverUniqueId: string }) {
  const connectionId = useClientStore((state) => state.activeConnectionId)
  // React subscribes anew whenever this function's identity changes. Memoized, it does so only for
  // another icon, server or connection, not on every render.
  const view = useCallback(
    (viewer: () => void) => viewServerIcon({ iconId, serverUniqueId, connectionId }, viewer),
    [iconId, serverUniqueId, connectionId],
  )
  const { url, spriteId } =
    useSyncExternalStore(view, () => serverIconImage({ iconId, serverUniqueId, connectionId })) ?? {}
  if (spriteId) return <SpriteIcon id={spriteId} size={look.size} title={look.title} />
  return url ? <BadgeOrRemoteImage url={url} {...look} /> : null
}

function BadgeOrRemoteImage({ url, title, size = 16 }: Look & { url: string }) {
  return (
    <Picture
      {...useForumBadgeImageSrc(url)}
      longest={size}
      style={{ width: size, height: size, objectFit: 'contain' }}
      alt={title}
      title={title}
      draggable={false}
    />
  )
}
