import type { ForumBadge } from '@brondal/shared/forum/records.ts'
import { Picture } from '../pictures/Picture.tsx'
import { useClientStore } from '../store/client-store.ts'
import { useForumBadgeImageSrc } from './image-source.ts'

export function ForumBadgeImage({
  badge,
  size,
  title = badge.name,
}: {
  badge: ForumBadge
  size: number
  title?: string
}) {
  const revision = useClientStore((state) => state.forumBadgesRevision)
  const image = useForumBadgeImageSrc(withForumBadgeCacheBust(badge.imageUrl, revision))
  return (
    <Picture
      {...image}
      longest={size}
      width={size}
      height={size}
      alt={badge.name}
      title={title}
      draggable={false}
    />
  )
}

/** After a change of the account the images load afresh. */
function withForumBadgeCacheBust(url: string, revision: number): string {
  const address = url.trim()
  return address && revision ? `${address}${address.includes('?') ? '&' : '?'}v=${revision}` : address
}
