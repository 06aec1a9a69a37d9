import type { TrailingIcon, TreeNode } from '@brondal/shared/channel-tree/records.ts'

/** The icon that says what a row is, and of people also what they do. */
export function getTreeSpriteIcon(
  { type, flags = [] }: Pick<TreeNode, 'type' | 'flags'>,
  { whisperActive = false, locallyMuted = false } = {},
): string {
  const has = (flag: string) => flags.includes(flag)
  if (type === 'server') return 'client-server_green'
  if (type === 'channel') {
    if (has('own-channel')) return 'client-channel_green_subscribed'
    if (has('full')) return 'client-channel_red_subscribed'
    return has('password') ? 'client-channel_yellow_subscribed' : 'client-channel_green_subscribed'
  }

  // What keeps somebody from hearing or answering says more than a lamp.
  if (locallyMuted && !has('self')) return 'client-input_muted_local'
  if (has('away')) return 'client-away'
  if (has('output-muted')) return 'client-output_muted'
  if (has('input-muted')) return 'client-input_muted'
  if (has('whispering') || (whisperActive && has('self'))) return 'client-player_whisper'
  const lamp = has('talking') ? 'on' : 'off'
  return has('channel-commander') ? `client-player_commander_${lamp}` : `client-player_${lamp}`
}

/** The server's icons and the badges at the end of a row. */
export function trailingIconsFromMeta({ trailingIcons, remoteIcon }: TreeNode['meta'] = {}): TrailingIcon[] {
  const icons = trailingIcons?.length ? trailingIcons : [remoteIcon]
  return icons.map(normalizeRemoteIcon).filter((icon) => icon !== null)
}

type AnyIcon = { url?: string; title?: string; iconId?: number; serverUniqueId?: string }

/** null for an entry that names no image. */
function normalizeRemoteIcon(icon: AnyIcon = {}): TrailingIcon | null {
  const { title = '', iconId = 0, serverUniqueId } = icon
  const url = icon.url?.trim()
  if (url) return { url, title }
  return iconId > 0 && serverUniqueId ? { iconId: iconId >>> 0, serverUniqueId, title } : null
}
