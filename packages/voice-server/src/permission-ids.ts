import { GRANT_PREFIX } from '@brondal/shared/permissions/headings.ts'
import { PermissionType } from '@brondal/shared/permissions/names.ts'

export const PERMISSION_NAMES: readonly string[] = Object.values(PermissionType)
const IDS = new Map(PERMISSION_NAMES.map((name, position) => [name, position + 1]))
/** Marks the id of a grant: what one needs in order to change the permission. */
const GRANT_BIT = 1 << 15

export function grantOf(name: string): string {
  return isGrant(name) ? name : GRANT_PREFIX + name
}

export function isGrant(name: string): boolean {
  return name.startsWith(GRANT_PREFIX)
}

/** 0 for a name that is no permission. */
export function permissionId(name: string): number {
  if (!isGrant(name)) return IDS.get(name) ?? 0
  const id = IDS.get(name.slice(GRANT_PREFIX.length))
  return id ? id | GRANT_BIT : 0
}

export function permissionName(id: number): string {
  const name = PERMISSION_NAMES[(id & ~GRANT_BIT) - 1] ?? ''
  return id & GRANT_BIT ? grantOf(name) : name
}

/** What only shows somebody's place. */
const FOR_SHOW = /^i_(icon_id|group_(sort|show|auto)_.*)$|_inheritance_end$/
/** What binds people: more of it is less freedom. */
const BINDING =
  /_(channel_min_depth|latency_factor_min|force_password|force_push_to_talk|enforce_valid_hwid|is_sticky)$/

export function isForShow(permission: string): boolean {
  return FOR_SHOW.test(permission)
}

export function binds(permission: string): boolean {
  return BINDING.test(permission)
}

/** What channels ask of people, who have nothing of it themselves. */
export function isAskedByChannels(permission: string): boolean {
  return /^i_(channel|ft)_needed_/.test(permission)
}

/** Limits that hold nobody back until somebody sets them. */
const OPEN_LIMITS = new Set(
  PERMISSION_NAMES.filter((name) =>
    /^i_(channel_max_depth|client_max_idletime|client_max_channel_subscriptions|channel_create_modify_with_(codec_maxquality|temp_delete_delay)|client_max_(\w+_)?channels|ft_quota_mb_\w+|ft_max_bandwidth_\w+|video_max_(\w+_)?streams)$/.test(
      name,
    ),
  ),
)

/** What these limits come to where they are 0, which sets none. Of one address there may be more on a large server. */
export const LIMITS_AT_ZERO = new Map([
  ['i_client_max_idletime', -1],
  ['i_ft_max_bandwidth_download', -1],
  ['i_ft_max_bandwidth_upload', -1],
  ['i_client_max_clones_uid', 8],
  ['i_client_max_clones_ip', 16],
])

/** Everybody has these until somebody takes them away. */
const OPEN_RIGHT = /^b_client_use_bbcode_/

/** What people have of a permission that nothing and nobody says anything about. */
export function valueWhenUnsaid(permission: string): number {
  if (OPEN_LIMITS.has(permission)) return -1
  return OPEN_RIGHT.test(permission) ? 1 : 0
}
