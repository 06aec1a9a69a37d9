import type {
  PermissionEditorTab,
  PermissionGroup,
  PermissionGroupTarget,
  PermissionSubject,
} from '@brondal/shared/permissions/records.ts'
import type { CatalogRow } from './catalog-rows.ts'
import type { PermissionValues } from './changes.ts'
import { type Choice, groupTargetForTab, hasChannels, subjectKey, subjectOf } from './subjects.ts'

export type EditorState = Choice & {
  tab: PermissionEditorTab
  /** The latest list. After a change of tab it may be one of the other kind for a moment; without a kind it is outdated. */
  groups?: { target?: PermissionGroupTarget; list: readonly PermissionGroup[] }
  channels?: readonly { id: number }[]
  catalog?: readonly CatalogRow[]
  /** `of` is the key of the subject whose they are. Without entries, the server has refused them. */
  values?: { of: string; entries?: PermissionValues }
  /** The headings whose permissions are folded away, by their keys. */
  collapsed: ReadonlySet<string>
  /** The changes that the server has not answered yet. */
  pending: ReadonlySet<string>
  isBusy: boolean
  error: string
}

/** Whose permissions people have chosen, whether they are there yet or not. */
export function currentSubject(state: EditorState): PermissionSubject | undefined {
  // On the other tab the same id is another group.
  return isLoadingGroups(state) || isGone(state) ? undefined : subjectOf(state.tab, state)
}

/** Somebody has deleted what people edit. They choose themselves what comes next: a click may be on its way. */
export function isGone({ tab, groupId, channelId, groups, channels }: EditorState): boolean {
  const [chosen, there = []] = hasChannels(tab) ? [channelId, channels] : [groupId, groups?.list]
  return chosen !== undefined && there.length > 0 && !there.some(({ id }) => id === chosen)
}

/** The list that is there may be of the other tab. */
export function isLoadingGroups({ tab, groups }: EditorState): boolean {
  const target = groupTargetForTab(tab)
  return target !== undefined && target !== groups?.target
}

/** The permissions of that subject, once they are there. Only these can be changed. */
export function currentValues(state: EditorState): PermissionValues | undefined {
  const key = subjectKey(currentSubject(state))
  return key && state.values?.of === key ? state.values.entries : undefined
}

/** Names a change while the server has not answered it. */
export const pendingKey = (mode: 'value' | 'grant', name: string) => `${mode}:${name}`
