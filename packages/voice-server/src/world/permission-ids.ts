import { PermissionType } from '@brondal/shared/permissions/names.ts'

export const PERMISSION_NAMES: readonly string[] = Object.values(PermissionType)
const IDS = new Map(PERMISSION_NAMES.map((name, position) => [name, position + 1]))

export function permissionId(name: string): number {
  return IDS.get(name) ?? 0
}
