/*
 * Keeps the state of one editor in a zustand store, together with the actions that change it.
 * Entering a tab resets the choice and starts the loading of groups or the search for a client,
 * and their answers settle the subject. `loadValuesOfChosen` listens to the store and fetches
 * values when the subject has none, so the actions for choosing do not ask for them. Answers about
 * groups and clients are checked against the present state before they are written, as people may
 * have moved on.
 */
import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { PermissionEditorTab } from '@brondal/shared/permissions/records.ts'
import { create, type StoreApi, type UseBoundStore } from 'zustand'
import type { AskTab } from '../../bridge/brondal.ts'
import type { EditorAddress } from './address.ts'
import { catalogRows } from './catalog-rows.ts'
import type { EditorState } from './editor-state.ts'
import { loadValuesOfChosen } from './load-values.ts'
import { type Choice, groupTargetForTab, hasClient } from './subjects.ts'
import { createUpdatePermission, type UpdatePermission } from './update-permission.ts'

export type Editor = EditorState & {
  enterTab(tab: PermissionEditorTab): void
  choose(choice: Partial<Choice>): void
  /** A group that the list does not have yet. */
  chooseNew(groupId?: number): void
  /** Asks the server, or only takes over what the session has learned since. */
  loadGroups(from: 'server' | 'session'): Promise<void>
  /** Asks for everything again. */
  refresh(): void
  toggleHeading(key: string): void
  updatePermission: UpdatePermission
  /** Does one thing at a time. Why it failed stands above the editor. */
  act(work: () => Promise<unknown>): Promise<void>
}

export type UseEditor = UseBoundStore<StoreApi<Editor>>

/** All that one window of the editor knows and does, on one server. */
export function createEditor(ask: AskTab, address: EditorAddress): UseEditor {
  const useEditor = create<Editor>()((set, get) => {
    // Marks the last request for groups. Only its identity matters: a new object makes every
    // earlier answer outdated.
    let latestGroups: object | undefined

    async function loadCatalog() {
      try {
        set({ catalog: catalogRows(await ask('permissions.getCatalog')) })
      } catch (error) {
        set({ error: errorText(error) })
      }
    }

    async function findClient(clientId: number) {
      // The answer counts only while a tab with clients is open and no client has been set in the
      // meantime.
      const isWanted = () => hasClient(get().tab) && get().clientDatabaseId === undefined
      try {
        const { clientDatabaseId } = await ask('permissions.resolveClientDatabaseId', { clientId })
        if (isWanted()) set({ clientDatabaseId })
      } catch (error) {
        if (isWanted()) set({ error: errorText(error) })
      }
    }

    return {
      tab: address.tab,
      collapsed: new Set(),
      pending: new Set(),
      isBusy: false,
      error: '',

      enterTab(tab) {
        const { clientId, clientDatabaseId } = address
        // The ids of the address hold for its own tab only. On another tab the group starts
        // undefined, and `loadGroups` picks the first.
        const { groupId, channelId } = tab === address.tab ? address : {}
        set({
          tab,
          groupId,
          channelId,
          clientDatabaseId: hasClient(tab) ? clientDatabaseId : undefined,
          error: '',
        })
        if (!get().catalog) loadCatalog()
        get().loadGroups('server')
        if (hasClient(tab) && clientId && !clientDatabaseId) findClient(clientId)
      },

      choose: (choice) => set({ ...choice, error: '' }),

      // Without its kind the list counts as loading, so a new id that it lacks is not taken for a
      // deleted group.
      chooseNew: (groupId) =>
        set(({ groups }) => ({ groupId, groups: groups && { ...groups, target: undefined }, error: '' })),

      async loadGroups(from) {
        const target = groupTargetForTab(get().tab)
        if (!target) return
        const loading = {}
        latestGroups = loading
        // The token alone is not enough: a tab without groups starts no request, so only the
        // target shows that people have left.
        const isWanted = () => latestGroups === loading && groupTargetForTab(get().tab) === target
        try {
          const list = await ask('permissions.listGroups', { target, live: from === 'server' })
          if (!isWanted()) return
          // A chosen id stays even if the new list lacks it, so that `isGone` can tell. An empty
          // list chooses nothing.
          set(({ groupId }) => ({ groups: { target, list }, groupId: groupId ?? list[0]?.id }))
        } catch (error) {
          if (isWanted()) set({ error: errorText(error) })
        }
      },

      refresh() {
        // The old entries stay, but their cleared key makes the loader ask again, and the new
        // object outdates an answer under way.
        set(({ values }) => ({ values: values && { ...values, of: '' }, error: '' }))
        if (!get().catalog) loadCatalog()
        get().loadGroups('server')
      },

      toggleHeading(key) {
        set(({ collapsed }) => {
          const others = [...collapsed].filter((other) => other !== key)
          return { collapsed: new Set(collapsed.has(key) ? others : [...others, key]) }
        })
      },

      updatePermission: createUpdatePermission(ask, set, get),

      // A call while another is running is dropped, not queued. A rejected `work` ends up in
      // `error`, so callers need not catch it.
      async act(work) {
        if (get().isBusy) return
        set({ isBusy: true, error: '' })
        await work().catch((error) => set({ error: errorText(error) }))
        set({ isBusy: false })
      },
    }
  })
  loadValuesOfChosen(useEditor, ask)
  return useEditor
}
