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

/** What only shows somebody's place, or binds them. */
const HARMLESS = [
  /^i_(icon_id|group_(sort|show|auto)_.*|channel_min_depth)$/,
  /_(latency_factor_min|inheritance_end|force_password|is_priority_speaker|force_push_to_talk)$/,
  /_(enforce_valid_hwid|is_sticky)$/,
]

export function isHarmless(permission: string): boolean {
  return HARMLESS.some((pattern) => pattern.test(permission))
}

/** Limits that hold nobody back until somebody sets them. */
const OPEN_LIMITS = new Set(
  PERMISSION_NAMES.filter((name) =>
    /^i_(channel_max_depth|client_max_idletime|client_max_(\w+_)?channels|ft_quota_mb_\w+|video_max_(\w+_)?streams)$/.test(
      name,
    ),
  ),
)

export function isOpenLimit(permission: string): boolean {
  return OPEN_LIMITS.has(permission)
}
