import type { Bookmark } from '@brondal/shared/bookmarks/records.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { t } from '../i18n/language.ts'
import type { ClientStore } from '../store/all-subjects.ts'
import type { GetClientState, SetClientState } from '../store/subject.ts'
import { type BookmarkDraft, bookmarkFromDraft, draftFromBookmark, newDraft } from './draft.ts'

/** Among the drafts, the bookmark that isn't kept yet. */
const NEW = ''

/** The bookmark to begin with, or true for the one that people saw last. */
export type ManagerTarget = true | { focusBookmarkId: string }

/** Where people are among their bookmarks. It stays while the dialog is closed. */
type Manager = {
  search: string
  /** Empty for a bookmark that isn't kept yet. */
  selectedId: string
  isNew: boolean
  /** What people have made of bookmarks and not saved yet, by their ids. Without it, the bookmark itself is shown. */
  drafts: Record<string, BookmarkDraft>
}

export type ManagerStore = {
  bookmarkManager: Manager
  beginManager(target: ManagerTarget): void
  searchBookmarks(search: string): void
  selectBookmark(id: string): void
  beginBookmark(): void
  editBookmark(change: Partial<BookmarkDraft>): void
  /** Connects with what stands in the form, and keeps it when it has let people in. */
  connectSelectedBookmark(options: { newTab: boolean }): Promise<void>
  /** Keeps what stands in the form. */
  saveEditedBookmark(): Promise<void>
  /** With what people have made of it. */
  deleteSelectedBookmark(): Promise<void>
}

type State = Pick<ClientStore, 'bookmarkManager' | 'bookmarks' | 'forumIdentity'>

/** Undefined while the form holds a new bookmark. */
export function selectedBookmark({ bookmarkManager, bookmarks }: State): Bookmark | undefined {
  const { isNew, selectedId } = bookmarkManager
  return isNew ? undefined : (bookmarks.find(({ id }) => id === selectedId) ?? bookmarks[0])
}

export function shownDraft(state: State): BookmarkDraft {
  const { isNew, drafts } = state.bookmarkManager
  const { forumIdentity: forum } = state
  const selected = selectedBookmark(state)
  const draft = drafts[selected?.id ?? NEW]
  if (draft) return draft
  return selected ? draftFromBookmark(selected, forum) : newDraft(forum, isNew ? forum?.username : undefined)
}

/** Undefined unless people have begun one. */
export const newBookmark = (state: State): BookmarkDraft | undefined =>
  selectedBookmark(state) ? state.bookmarkManager.drafts[NEW] : shownDraft(state)

/** The selected bookmark as it stands in the form. */
function bookmarkToConnect(state: State): Bookmark | undefined {
  const selected = selectedBookmark(state)
  const draft = selected && state.bookmarkManager.drafts[selected.id]
  if (!draft) return selected
  return { ...selected, ...bookmarkFromDraft(draft, selected, state.forumIdentity), id: selected.id }
}

export function findBookmarks(bookmarks: Bookmark[], search: string): Bookmark[] {
  const wanted = search.trim().toLowerCase()
  if (!wanted) return bookmarks
  return bookmarks.filter(({ label, address, nickname }) =>
    [label, address, nickname].some((text) => text.toLowerCase().includes(wanted)),
  )
}

export function createManager(set: SetClientState, get: GetClientState): ManagerStore {
  const change = (changed: Partial<Manager>) =>
    set(({ bookmarkManager }) => ({ bookmarkManager: { ...bookmarkManager, ...changed } }))
  const select = (selectedId: string) => change({ selectedId, isNew: false })
  function forgetDraft(id: string) {
    const { [id]: _, ...drafts } = get().bookmarkManager.drafts
    change({ drafts })
  }

  return {
    bookmarkManager: { search: '', selectedId: '', isNew: false, drafts: {} },
    beginManager(target) {
      if (target !== true) select(target.focusBookmarkId)
      else if (!get().bookmarkManager.drafts[NEW]) change({ isNew: false })
    },
    searchBookmarks: (search) => change({ search }),
    selectBookmark: select,
    beginBookmark: () => change({ isNew: true }),
    editBookmark(changed) {
      const selected = selectedBookmark(get())
      const edited = { ...shownDraft(get()), ...changed }
      const drafts = { ...get().bookmarkManager.drafts, [selected?.id ?? NEW]: edited }
      change({ selectedId: selected?.id ?? '', isNew: !selected, drafts })
    },

    async connectSelectedBookmark(options) {
      const bookmark = bookmarkToConnect(get())
      if (!bookmark) return
      await get().connectBookmark(bookmark, options)
      const isEdited = bookmark.id in get().bookmarkManager.drafts
      const isSelected = selectedBookmark(get())?.id === bookmark.id
      if (isEdited && isSelected && get().connectionState === 'connected') await get().saveEditedBookmark()
    },

    async saveEditedBookmark() {
      const state = get()
      const stored = selectedBookmark(state)
      const draft = shownDraft(state)
      await state.saveBookmark(bookmarkFromDraft(draft, stored, state.forumIdentity))
      const known = new Set(state.bookmarks.map(({ id }) => id))
      const saved = get().bookmarks.find(({ id }) => (stored ? id === stored.id : !known.has(id)))
      // The main process may have given it another name.
      const { id = '', label = draft.label.trim() } = saved ?? {}
      forgetDraft(stored?.id ?? NEW)
      select(id)
      get().pushLocalEvent(t(stored ? 'bookmarks.saved' : 'bookmarks.created', { label }))
    },

    async deleteSelectedBookmark() {
      const selected = selectedBookmark(get())
      try {
        if (selected) await get().deleteBookmark(selected.id)
        else change({ isNew: false })
        forgetDraft(selected?.id ?? NEW)
      } catch (error) {
        get().pushLocalEvent(errorText(error), 'error')
      }
    },
  }
}
