import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { PermissionGroup, PermissionGroupTarget } from '@brondal/shared/permissions/records.ts'
import type { EditableServerProperties, EditServerRequest } from '@brondal/shared/server-edit/records.ts'
import { create } from 'zustand'
import type { AskTab } from '../bridge/brondal.ts'
import { askToConfirm } from '../dialogs/confirm.ts'
import { t } from '../i18n/language.ts'

type State = {
  /** As people see it, and as the server has it. Both are missing until they are loaded. */
  draft?: EditableServerProperties
  saved?: EditableServerProperties
  groups: Record<PermissionGroupTarget, PermissionGroup[]>
  isLoading: boolean
  isSaving: boolean
  error: string
}

type ServerEdit = State & {
  load(): Promise<void>
  change(changes: EditServerRequest): void
  /** Answers whether the server has everything by now. */
  apply(): Promise<boolean>
}

/**
 * The settings of one server while people edit them. Nothing is sent before they say so. `begun` is what they had changed
 * already.
 */
export const createServerEdit = (ask: AskTab, begun?: EditServerRequest) =>
  create<ServerEdit>()((set, get) => ({
    groups: { server: [], channel: [] },
    isLoading: true,
    isSaving: false,
    error: '',

    async load() {
      for (const target of ['server', 'channel'] as const)
        ask('permissions.listGroups', target)
          .then((list) => set(({ groups }) => ({ groups: { ...groups, [target]: list } })))
          // People see the ids of the groups that are chosen.
          .catch(() => {})
      try {
        const saved = (await ask('connection.getEditableServerProperties')) ?? undefined
        set({
          saved,
          draft: saved && { ...saved, ...begun },
          error: saved ? '' : t('serverEdit.propertiesUnavailable'),
        })
      } catch (error) {
        set({ error: errorText(error) })
      }
      set({ isLoading: false })
    },

    change: (changes) => set(({ draft }) => ({ draft: draft && { ...draft, ...changes } })),

    async apply() {
      const changes = changesOf(get())
      if (Object.keys(changes).length === 0) return true
      for (const group of newDefaultGroups(changes, get().groups)) {
        const question = t('serverEdit.makeDefaultQuestion', { group })
        const isMeant = await askToConfirm({
          question,
          act: t('serverEdit.makeDefault'),
          suggestsCancel: true,
        })
        if (!isMeant) return false
      }
      set({ isSaving: true, error: '' })
      try {
        await ask('connection.editServer', changes)
        const flag = passwordFlagAfter(changes)
        set(({ draft, saved }) => ({
          saved: saved && { ...saved, ...changes, ...flag, virtualserver_password: '' },
          draft: draft && { ...withoutSentPassword(draft, changes), ...flag },
        }))
      } catch (error) {
        set({ error: errorText(error) })
      }
      set({ isSaving: false })
      return Object.keys(changesOf(get())).length === 0
    },
  }))

/** What people have changed, which may be more by the time that the server has taken the rest. */
export function changesOf({ draft, saved }: Pick<State, 'draft' | 'saved'>): EditServerRequest {
  if (!draft || !saved) return {}
  const changed = Object.entries(draft).filter(([key, value]) => value !== saved[key as keyof typeof saved])
  return Object.fromEntries(changed)
}

const GROUPS_OF_STRANGERS = [
  ['virtualserver_default_server_group', 'server'],
  ['virtualserver_default_channel_group', 'channel'],
] as const

/** The names of the groups whose rights everybody would get. */
function newDefaultGroups(changes: EditServerRequest, groups: State['groups']): string[] {
  return GROUPS_OF_STRANGERS.flatMap(([key, target]) => {
    const wanted = changes[key]
    return wanted === undefined ? [] : (groups[target].find(({ id }) => id === wanted)?.name ?? `#${wanted}`)
  })
}

function passwordFlagAfter({ virtualserver_password: sent }: EditServerRequest): EditServerRequest {
  return sent ? { virtualserver_flag_password: sent !== '-' } : {}
}

/** The server tells no password, so the field is empty as long as people don't type a new one. */
function withoutSentPassword(
  draft: EditableServerProperties,
  { virtualserver_password: sent }: EditServerRequest,
): EditableServerProperties {
  return draft.virtualserver_password === sent ? { ...draft, virtualserver_password: '' } : draft
}
