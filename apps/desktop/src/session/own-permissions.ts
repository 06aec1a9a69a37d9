import { isPermissionName, MOST_PERMISSIONS } from '@brondal/shared/permissions/limits.ts'
import { parseInteger } from '../protocol/values.ts'
import type { SessionCore, SessionPart } from './core.ts'

const UNLIMITED = -1

/** What the own client may do, as the server tells it. Each server numbers its permissions in its own way. */
export function createOwnPermissions({ model }: SessionCore) {
  const isTooMuch = (known: Map<number, unknown>, id: number) =>
    !known.has(id) && known.size >= MOST_PERMISSIONS

  return {
    capturePermissionCatalogRow(row) {
      const id = parseInteger(row.permid ?? row.id, 0)
      const name = row.permname ?? row.name
      if (id <= 0 || !isPermissionName(name) || isTooMuch(model.permissionIdToName, id)) return
      model.permissionIdToName.set(id, name)
      const value = model.neededPermissionsById.get(id)
      if (value !== undefined) model.neededPermissionsByName.set(name, value)
    },

    captureNeededPermissions(row) {
      const id = parseInteger(row.permid, 0)
      if (id <= 0 || isTooMuch(model.neededPermissionsById, id)) return
      const value = parseInteger(row.permvalue ?? row.value, 0)
      model.neededPermissionsById.set(id, value)
      // Many servers tell the numbers alone. The list of permissions brings the names later.
      const name = model.permissionIdToName.get(id) ?? row.permsid
      if (isPermissionName(name)) model.neededPermissionsByName.set(name, value)
    },

    nameMissingPermission(row) {
      const name = model.permissionIdToName.get(parseInteger(row.failed_permid, 0))
      if (name) row.failed_permsid ??= name
    },

    hasNeededPermission(name, required = 1) {
      const value = model.neededPermissionsByName.get(name)
      return value !== undefined && (value === UNLIMITED || value >= required)
    },
  } satisfies SessionPart
}
