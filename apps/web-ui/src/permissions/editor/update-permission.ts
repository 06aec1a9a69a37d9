import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { PermissionSubject } from '@brondal/shared/permissions/records.ts'
import type { AskTab } from '../../bridge/brondal.ts'
import {
  applyLocalPermissionPatch,
  changedPermission,
  type PermissionChange,
  type PermissionMode,
} from './changes.ts'
import { currentSubject, type EditorState, pendingKey } from './editor-state.ts'
import { subjectKey } from './subjects.ts'

/** What permissions decide about a group, and lists show of it. */
const SHOWN_OF_GROUP = ['i_group_sort_id', 'i_icon_id']

export type UpdatePermission = (
  name: string,
  mode: PermissionMode,
  change: PermissionChange,
  /** Else it is about the one that is shown. */
  subject?: PermissionSubject,
) => Promise<void>

/** Shows a change at once. Where the server refuses it, what that holds takes its place again. */
export function createUpdatePermission(
  ask: AskTab,
  set: (change: (state: EditorState) => Partial<EditorState>) => void,
  get: () => EditorState & { refresh(): void; loadGroups(from: 'session'): Promise<void> },
): UpdatePermission {
  return async (name, mode, change, given) => {
    const subject = given ?? currentSubject(get())
    if (!subject) return
    const key = subjectKey(subject)
    const { values, isBusy, pending: answering } = get()
    const known = values?.of === key ? values.entries : undefined
    const pending = pendingKey(mode, name)
    // What people see in the table may still be another's permissions.
    if (!given && (!known || isBusy || answering.has(pending))) return
    const isCurrent = () => subjectKey(currentSubject(get())) === key
    const changed = change.remove ? undefined : changedPermission(name, mode, change, known?.get(name))
    set((state) => ({ pending: new Set(state.pending).add(pending), error: '' }))
    if (known)
      set(() => ({ values: { of: key, entries: applyLocalPermissionPatch(known, name, mode, change) } }))
    try {
      if (changed) {
        const { value, negated, skip, granted = 0 } = changed
        const sent = mode === 'grant' ? { value: granted } : { value, negated, skip }
        await ask('permissions.setValue', { subject, name, mode, ...sent })
      } else {
        await ask('permissions.removeValue', { subject, name, mode })
      }
      if (!known && isCurrent()) get().refresh()
      if (mode === 'value' && SHOWN_OF_GROUP.includes(name)) get().loadGroups('session')
    } catch (error) {
      if (isCurrent()) get().refresh()
      set(() => ({ error: errorText(error) }))
    }
    set((state) => ({ pending: new Set([...state.pending].filter((other) => other !== pending)) }))
  }
}
