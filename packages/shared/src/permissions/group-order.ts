import type { PermissionGroup } from './records.ts'

/** The order in which people see groups everywhere. */
export function sortGroupsBySortId(
  groups: readonly PermissionGroup[],
  compareNames: (one: string, other: string) => number,
): PermissionGroup[] {
  return groups.toSorted(
    (one, other) => one.sortId - other.sortId || compareNames(one.name, other.name) || one.id - other.id,
  )
}
