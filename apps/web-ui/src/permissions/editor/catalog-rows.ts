import type {
  PermissionCatalog,
  PermissionHeading,
  PermissionInfo,
} from '@brondal/shared/permissions/records.ts'

/** A heading or a permission. It is the same object for as long as the catalog is: the table draws it once. */
export type CatalogRow = {
  key: string
  name: string
  depth: number
  permission?: PermissionInfo
  /** All headings that it stands below, from the top. */
  headings: string[]
}

/** Every heading with its permissions, then those of the headings below it. */
export function catalogRows({ groups }: PermissionCatalog): CatalogRow[] {
  const rows: CatalogRow[] = []
  const add = ({ id, name, permissions, children }: PermissionHeading, above: string[]) => {
    const depth = above.length
    rows.push({ key: id, depth, name, headings: above })
    const headings = [...above, id]
    for (const permission of permissions)
      rows.push({ key: permission.name, name: permission.name, depth: depth + 1, permission, headings })
    for (const child of children) add(child, headings)
  }
  for (const heading of groups) add(heading, [])
  return rows
}

/** The permissions that people want to see, with their headings. A collapsed heading stands alone. */
export function shownRows(
  rows: readonly CatalogRow[],
  isWanted: (permission: PermissionInfo) => boolean,
  collapsed: ReadonlySet<string>,
): CatalogRow[] {
  const wanted = rows.filter((row) => row.permission && isWanted(row.permission))
  const headings = new Set(wanted.flatMap((row) => row.headings))
  const shown = new Set<CatalogRow>(wanted)
  return rows.filter(
    (row) => (shown.has(row) || headings.has(row.key)) && !row.headings.some((id) => collapsed.has(id)),
  )
}
