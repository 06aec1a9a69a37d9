import type { PermissionValue } from '@brondal/shared/permissions/records.ts'

/** The permissions that a subject has, by their names. */
export type PermissionValues = ReadonlyMap<string, PermissionValue>

/** 'grant' is the power that it takes to change the permission here. */
export type PermissionMode = 'value' | 'grant'

export type PermissionChange =
  { remove: true } | { remove?: never; value?: number; negated?: boolean; skip?: boolean; granted?: number }

export const isBooleanPermission = (name: string): boolean => name.startsWith('b_')

/** The permission as a change leaves it. What the change does not name stays, or begins as people mean it. */
export function changedPermission(
  name: string,
  mode: PermissionMode,
  change: PermissionChange,
  known: PermissionValue | undefined,
): PermissionValue | undefined {
  const { value, negated, skip, granted } = known ?? { value: 0, negated: false, skip: false }
  const grant = granted === undefined ? undefined : { granted }
  if (change.remove) {
    if (mode === 'grant') return known && { name, value, negated, skip }
    return grant && { name, value: 0, negated: false, skip: false, ...grant }
  }
  if (mode === 'grant') return { name, value, negated, skip, granted: change.granted ?? granted ?? 0 }
  return {
    name,
    value: change.value ?? known?.value ?? (isBooleanPermission(name) ? 1 : 0),
    negated: change.negated ?? negated,
    skip: change.skip ?? skip,
    ...grant,
  }
}

/** The permissions after a change, without a word from the server. */
export function applyLocalPermissionPatch(
  values: PermissionValues,
  name: string,
  mode: PermissionMode,
  change: PermissionChange,
): PermissionValues {
  const patched = new Map(values)
  const changed = changedPermission(name, mode, change, values.get(name))
  if (changed) patched.set(name, changed)
  else patched.delete(name)
  return patched
}
