import type { PermissionGroup } from '../records/permissions.ts'

/** The order in which people see groups everywhere. */
export function sortGroupsBySortId(groups: readonly PermissionGroup[]): PermissionGroup[] {
  return groups.toSorted(
    (one, other) => one.sortId - other.sortId || one.name.localeCompare(other.name) || one.id - other.id,
  )
}
