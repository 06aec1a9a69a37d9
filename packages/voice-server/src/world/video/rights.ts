import type { Media } from '../../video/messages.ts'
import { may, permissionOf, UNLIMITED } from '../permissions.ts'
import type { Client, World } from '../world.ts'

/** Where nobody has set a limit. More than any picture needs. */
const MOST_KBPS = 100_000

/** The permission that keeps somebody from sharing this, if there is one. The bitrate is in bits per second. */
export function missingToShare(
  world: World,
  client: Client,
  media: Media,
  bitrate: number,
): string | undefined {
  const kind = media === 2 ? 'camera' : 'screen'
  if (!may(world, client, `b_video_${kind}`)) return `b_video_${kind}`
  if (bitrate < 1 || bitrate > mostBitrate(world, client)) return 'i_video_max_kbps'
  const others = [...world.broadcasts.values()].filter(
    (broadcast) =>
      broadcast.sharer.person === client.person && (broadcast.sharer !== client || broadcast.media !== media),
  )
  const ofKind = others.filter((broadcast) => broadcast.media === media)
  if (!hasRoom(world, client, 'i_video_max_streams', others.length)) return 'i_video_max_streams'
  const limit = `i_video_max_${kind}_streams`
  return hasRoom(world, client, limit, ofKind.length) ? undefined : limit
}

/** In bits per second. */
export function mostBitrate(world: World, client: Client): number {
  const limit = permissionOf(world, client, 'i_video_max_kbps')
  return 1000 * (limit === UNLIMITED ? MOST_KBPS : Math.min(limit, MOST_KBPS))
}

function hasRoom(world: World, client: Client, permission: string, others: number): boolean {
  const limit = permissionOf(world, client, permission)
  return limit === UNLIMITED || others < limit
}
