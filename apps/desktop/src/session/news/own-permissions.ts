import { isPermissionName, MOST_PERMISSIONS } from '@brondal/shared/permissions/limits.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { SessionModel } from '../model/model.ts'
import type { Session } from '../session.ts'

const UNLIMITED = -1

/** What the own client may do, as the server tells it. Each server numbers its permissions in its own way. */
export function captureNeededPermissions({ model }: Session, row: NotifyRow): void {
  const id = parseInteger(row.permid, 0)
  if (id <= 0 || isTooMuch(model.neededPermissionsById, id)) return
  const value = parseInteger(row.permvalue ?? row.value, 0)
  model.neededPermissionsById.set(id, value)
  // Many servers tell the numbers alone. The list of permissions brings the names later.
  const name = model.permissionIdToName.get(id) ?? row.permsid
  if (isPermissionName(name)) noteByName(model, name, value)
}

export function capturePermissionCatalogRow({ model }: Session, row: NotifyRow): void {
  const id = parseInteger(row.permid ?? row.id, 0)
  const name = row.permname ?? row.name
  if (id <= 0 || !isPermissionName(name) || isTooMuch(model.permissionIdToName, id)) return
  model.permissionIdToName.set(id, name)
  const value = model.neededPermissionsById.get(id)
  if (value !== undefined) noteByName(model, name, value)
}

/** Adds to a refusal what its server has only told by a number. */
export function nameMissingPermission({ model }: Session, row: NotifyRow): void {
  const name = model.permissionIdToName.get(parseInteger(row.failed_permid, 0))
  if (name) row.failed_permsid ??= name
}

/** Whether the own client has the permission, or as much of a power as is required. */
export function hasNeededPermission(model: SessionModel, name: string, required = 1): boolean {
  const value = model.neededPermissionsByName.get(name)
  return value !== undefined && (value === UNLIMITED || value >= required)
}

/** A server can call the same one by a new name each time. */
function noteByName({ neededPermissionsByName: known }: SessionModel, name: string, value: number): void {
  if (!isTooMuch(known, name)) known.set(name, value)
}

function isTooMuch<Key>(known: Map<Key, unknown>, id: Key): boolean {
  return !known.has(id) && known.size >= MOST_PERMISSIONS
}
