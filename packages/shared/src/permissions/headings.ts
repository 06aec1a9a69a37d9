import { isPermissionName, MOST_PERMISSIONS } from './limits.ts'
import type { PermissionHeading, PermissionInfo } from './records.ts'

const MOST_HEADINGS = 200
const LONGEST_DESCRIPTION = 1_000

/** The headings of the permission editor, in the order in which servers mark their groups of permissions. */
export const PERMISSION_GROUP_MAPPING: readonly { name: string; deep: 0 | 1 }[] = [
  { name: 'Global', deep: 0 },
  { name: 'Information', deep: 1 },
  { name: 'Virtual server management', deep: 1 },
  { name: 'Administration', deep: 1 },
  { name: 'Settings', deep: 1 },
  { name: 'Virtual Server', deep: 0 },
  { name: 'Information', deep: 1 },
  { name: 'Administration', deep: 1 },
  { name: 'Settings', deep: 1 },
  { name: 'Channel', deep: 0 },
  { name: 'Information', deep: 1 },
  { name: 'Create', deep: 1 },
  { name: 'Modify', deep: 1 },
  { name: 'Delete', deep: 1 },
  { name: 'Access', deep: 1 },
  { name: 'Group', deep: 0 },
  { name: 'Information', deep: 1 },
  { name: 'Create', deep: 1 },
  { name: 'Modify', deep: 1 },
  { name: 'Delete', deep: 1 },
  { name: 'Client', deep: 0 },
  { name: 'Information', deep: 1 },
  { name: 'Admin', deep: 1 },
  { name: 'Basics', deep: 1 },
  { name: 'Modify', deep: 1 },
  { name: 'File Transfer', deep: 0 },
]

/** The grant half of another permission: its value shows beside that one. */
export const GRANT_PREFIX = 'i_needed_modify_power_'

/**
 * The server's permission list with its tree of headings. Marker rows stand among the permissions: each says up to
 * which id its heading reaches, and the headings themselves are known by their order alone.
 */
export function groupPermissions(rows: Record<string, string>[]): {
  permissions: PermissionInfo[]
  groups: PermissionHeading[]
} {
  const ends: number[] = []
  const permissions: PermissionInfo[] = []
  let counted = 0
  for (const row of rows) {
    const end = wholeNumber(row.group_id_end ?? row.groupidend)
    if (end !== undefined) {
      if (ends.length < MOST_HEADINGS) ends.push(end)
      continue
    }
    counted += 1
    const name = row.permname ?? row.name
    if (!isPermissionName(name) || name.startsWith(GRANT_PREFIX)) continue
    if (permissions.length >= MOST_PERMISSIONS) continue
    permissions.push({
      id: wholeNumber(row.permid ?? row.id) ?? counted,
      name,
      description: (row.permdesc ?? row.desc ?? row.description ?? '').slice(0, LONGEST_DESCRIPTION),
    })
  }
  return { permissions, groups: ends.length > 0 ? byMarker(ends, permissions) : byPrefix(permissions) }
}

function byMarker(ends: number[], permissions: PermissionInfo[]): PermissionHeading[] {
  const roots: PermissionHeading[] = []
  const rest = new Set(permissions)
  ends.forEach((end, index) => {
    const begin = ends[index - 1] ?? 0
    const { name, deep } = PERMISSION_GROUP_MAPPING[index] ?? { name: `Group ${end}`, deep: 0 }
    const below = [...rest].filter(({ id }) => id > begin && id <= end)
    // Headings may overlap: a permission stands below the first of them.
    for (const permission of below) rest.delete(permission)
    const heading = { id: `g-${index}-${name}-${begin}-${end}`, name, permissions: below, children: [] }
    const siblings = deep === 0 ? roots : roots.at(-1)!.children
    siblings.push(heading)
  })
  return roots
}

function byPrefix(permissions: PermissionInfo[]): PermissionHeading[] {
  const names: Record<string, string> = { b: 'Boolean', i: 'Integer', s: 'String' }
  const headings = new Map<string, PermissionHeading>()
  for (const permission of permissions) {
    const prefix = permission.name.split('_', 1)[0]!
    const heading = headings.get(prefix) ?? {
      id: `prefix-${prefix}`,
      name: Object.hasOwn(names, prefix) ? names[prefix]! : prefix,
      permissions: [],
      children: [],
    }
    headings.set(prefix, heading)
    heading.permissions.push(permission)
  }
  return [...headings.values()]
}

function wholeNumber(text: string | undefined): number | undefined {
  return text !== undefined && /^\s*-?\d+\s*$/.test(text) ? Number(text) : undefined
}
