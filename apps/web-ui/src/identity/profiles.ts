/*
 * Holds the state and the actions of the profiles window, and the pure functions that turn
 * identities and a forum account into rows. Changes go to the main process first, then reload
 * fetches the lists anew, so the store does not patch its own copy. Buttons pass through act,
 * which runs one action at a time and waits for a rename that is under way. Reloads may overlap,
 * and the one started last wins.
 */
import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { ForumIdentity } from '@brondal/shared/forum/records.ts'
import type { IdentityInfo } from '@brondal/shared/identity/records.ts'
import { PRODUCT } from '@brondal/shared/product.ts'
import { create } from 'zustand'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { t } from '../i18n/language.ts'
import { removeSetting, writeSetting } from '../settings/settings.ts'
import { forumProfileId, storedProfile } from './profile.ts'

const DEFAULT_PROFILE = 'brondal.settings.profiles.defaultId'
const IDENTITY_FILES = { name: `${PRODUCT.brand} Identity`, extensions: ['ini', 'txt'] }

/** Somebody who people can be on a server: one of their identities, or their forum account. */
export type ProfileRow = {
  id: string
  name: string
  kind: 'teamspeak' | 'forum'
  valid: boolean
  securityLevel?: number
  uniqueId?: string
}

type ProfilesState = {
  identities: IdentityInfo[]
  activeId: string
  forum: ForumIdentity | null
  /**
   * May name a row that is gone. selectedProfile then answers with the first row.
   */
  selectedId: string
  error: string
}

export type Profiles = ProfilesState & {
  reload(): Promise<void>
  select(id: string): void
  /** Answers whether the identity has that name now. */
  rename(id: string, name: string): Promise<boolean>
  makeDefault(): Promise<void>
  deleteSelected(): Promise<void>
  importIdentity(): Promise<void>
  exportSelected(): Promise<void>
}

export function profileRows({
  identities,
  forum,
}: Pick<ProfilesState, 'identities' | 'forum'>): ProfileRow[] {
  const rows = identities.map(({ id, name, securityLevel, uniqueId, hasPrivateKey }): ProfileRow => {
    // A missing hasPrivateKey counts as having the key, and only an explicit false makes the
    // identity invalid. So does a missing unique id.
    const valid = hasPrivateKey !== false && Boolean(uniqueId)
    return { id, name, kind: 'teamspeak', valid, securityLevel, uniqueId }
  })
  if (!forum) return rows
  const { username: name, verified: valid } = forum
  return [...rows, { id: forumProfileId(forum), name, kind: 'forum', valid }]
}

/** There is one as long as there are rows, also when the search hides it. */
export function selectedProfile(state: ProfilesState): ProfileRow | undefined {
  const rows = profileRows(state)
  return rows.find(({ id }) => id === state.selectedId) ?? rows[0]
}

export function findProfiles(rows: ProfileRow[], search: string): ProfileRow[] {
  // A blank search matches each row. The kind is searched too, so "forum" finds the forum account
  // whatever its name is.
  const wanted = search.trim().toLowerCase()
  return rows.filter(({ name, kind, uniqueId = '' }) =>
    [name, kind, uniqueId].some((text) => text.toLowerCase().includes(wanted)),
  )
}

/** What the window of the identities knows and does. */
export function createProfiles() {
  return create<Profiles>()((set, get) => {
    // A fresh object serves as the mark of a reload. It equals nothing but itself, so no counter
    // is needed.
    let latestReload = {}
    let isActing = false
    let renamed: Promise<unknown> = Promise.resolve()

    /** Does one thing at a time, and tells what failed. */
    async function act(doIt: () => Promise<unknown>) {
      // A second click during an action is dropped and not queued, so a double click cannot open
      // two file dialogs.
      if (isActing) return
      isActing = true
      set({ error: '' })
      // The click that leaves the name field also keeps the name. What was clicked goes by the new one.
      await renamed
      try {
        await doIt()
      } catch (error) {
        set({ error: errorText(error) })
      }
      isActing = false
    }

    const actOnIdentity = (doIt: (identity: ProfileRow) => Promise<unknown>) =>
      act(async () => {
        // The selection is read here, after the wait for a rename, so that it carries the new
        // name. For a forum account nothing happens.
        const selected = selectedProfile(get())
        if (selected?.kind === 'teamspeak') await doIt(selected)
      })

    async function rename(id: string, name: string): Promise<boolean> {
      set({ error: '' })
      try {
        await brondalInvoke('identities.rename', { id, name })
        // The reload comes before the answer: the name field drops its draft on true, and would
        // show the old name until the list arrived.
        await get().reload()
        return true
      } catch (error) {
        set({ error: errorText(error) })
        return false
      }
    }

    return {
      identities: [],
      activeId: '',
      forum: null,
      selectedId: '',
      error: '',

      async reload() {
        const reload = {}
        latestReload = reload
        const identities = await brondalInvoke('identities.list')
        const { id: activeId } = await brondalInvoke('identities.getActive')
        const forum = isServed('forum.getAccount') ? await brondalInvoke('forum.getAccount') : null
        // Checked after the last wait. If A starts, then B, and A's answers come last, the mark is
        // B's and A leaves the state as it is.
        if (latestReload !== reload) return
        // The selection is read after the waits, so a click during the load counts. If its row is
        // gone, the stored default follows, or else the active identity.
        const isThere = profileRows({ identities, forum }).some(({ id }) => id === get().selectedId)
        const selectedId = isThere ? get().selectedId : storedProfile() || activeId
        set({ identities, activeId, forum, selectedId })
      },
      select: (selectedId) => set({ selectedId, error: '' }),
      rename(id, name) {
        const renaming = rename(id, name)
        // Remembered before anything is awaited, so a click right after the blur already finds it.
        renamed = renaming
        return renaming
      },

      makeDefault: () =>
        act(async () => {
          const selected = selectedProfile(get())
          if (!selected) return
          writeSetting(DEFAULT_PROFILE, selected.id)
          // A forum account signs in with the active identity.
          if (selected.kind === 'forum') return
          await brondalInvoke('identities.setActive', selected.id)
          await get().reload()
        }),

      deleteSelected: () =>
        actOnIdentity(async ({ id }) => {
          // Identities alone are counted, so a forum account does not allow the last one to go.
          if (get().identities.length <= 1) throw new Error(t('profiles.minOneRequired'))
          await brondalInvoke('identities.delete', id)
          // This has to come before the reload, which takes the stored default as the next
          // selection when the deleted row is missing.
          if (storedProfile() === id) removeSetting(DEFAULT_PROFILE)
          await get().reload()
        }),

      importIdentity: () =>
        act(async () => {
          const path = await brondalInvoke('app.showOpenDialog', {
            title: t('profiles.importTitle'),
            filters: [IDENTITY_FILES, { name: t('common.allFiles'), extensions: ['*'] }],
          })
          // People who cancel the dialog give no path, and the action ends without an error.
          if (typeof path !== 'string') return
          await brondalInvoke('identities.importFile', path)
          await get().reload()
        }),

      exportSelected: () =>
        actOnIdentity(async ({ id, name }) => {
          const path = await brondalInvoke('app.showSaveDialog', {
            title: t('profiles.exportTitle'),
            defaultPath: `${asFileName(name)}.ini`,
            filters: [IDENTITY_FILES],
          })
          if (path) await brondalInvoke('identities.exportFile', { id, path })
        }),
    }
  })
}

/** People call themselves "A/B", which would be a folder. */
const asFileName = (name: string) => name.replace(/[\\/:*?"<>|\p{Cc}]/gu, '_')
