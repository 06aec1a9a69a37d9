/*
 * Holds the bookmarks in the store and adds the server that people are connected to. Reading,
 * saving and deleting each replace the list with the one that the main process answers, so nothing
 * is changed in place. Adding builds a bookmark from the live connection, looks for one that leads
 * to the same place, saves through the store's own method and then tells people the result as a
 * toast.
 */
import type { Bookmark, SaveBookmark } from '@brondal/shared/bookmarks/records.ts'
import { connectionHostKey } from '@brondal/shared/connect/host-port.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { t } from '../i18n/language.ts'
import { FALLBACK_NICKNAME } from '../identity/nickname.ts'
import { isForumProfile, storedProfile } from '../identity/profile.ts'
import type { Subject } from '../store/subject.ts'
import { findOwnClient, treeClientNickname } from '../store/walk-tree.ts'
import { createManager, type ManagerStore, type ManagerTarget } from './manager.ts'

type BookmarksStore = ManagerStore & {
  bookmarks: Bookmark[]
  /** This can take long: the system may ask for a password before it gives those of the bookmarks. */
  readBookmarks(): Promise<void>
  saveBookmark(bookmark: SaveBookmark): Promise<void>
  deleteBookmark(id: string): Promise<void>
  addCurrentServerBookmark(): Promise<void>
}

type Dialogs = { bookmarkDialogOpen: ManagerTarget }

export const bookmarks: Subject<BookmarksStore, Dialogs> = {
  dialogs: {
    bookmarkDialogOpen: {
      load: async () => (await import('./BookmarkManagerDialog.tsx')).BookmarkManagerDialog,
    },
  },
  store: (set, get) => ({
    ...createManager(set, get),
    bookmarks: [],
    async readBookmarks() {
      // Where the request is not served, the list stays as it is, which is empty at the start.
      if (isServed('bookmarks.list')) set({ bookmarks: await brondalInvoke('bookmarks.list') })
    },
    async saveBookmark(bookmark) {
      set({ bookmarks: await brondalInvoke('bookmarks.save', bookmark) })
    },
    async deleteBookmark(id) {
      set({ bookmarks: await brondalInvoke('bookmarks.delete', id) })
    },

    async addCurrentServerBookmark() {
      const { serverInfo, tree, bookmarks, forumIdentity } = get()
      if (!serverInfo) return get().showToast(t('bookmarks.noServerToAdd'))
      const own = findOwnClient(tree)
      const profile = storedProfile()
      // Without a profile or forum identity the fields are undefined, not an empty text or
      // `false`. `leadsToSame` compares them with `===`, so a bookmark that lacks the fields would
      // otherwise count as a different one.
      const bookmark = {
        label: serverInfo.name,
        address: serverInfo.address,
        nickname: own ? treeClientNickname(own) : FALLBACK_NICKNAME,
        identityId: profile || undefined,
        useForumIdentity: isForumProfile(profile, forumIdentity) || undefined,
      }
      const same = bookmarks.find((known) => leadsToSame(known, bookmark))
      if (same) return get().showToast(t('bookmarks.alreadyThere', { label: same.label }))

      await get().saveBookmark(bookmark)
      // `bookmarks` is still the list from before the save. If it held the ids 0 and 1 and the
      // store now has 0, 1 and 2, the new one is 2. If no id is new, the server's name serves as
      // the label.
      const known = new Set(bookmarks.map(({ id }) => id))
      const added = get().bookmarks.find(({ id }) => !known.has(id))
      const text = t('bookmarks.added', { label: added?.label ?? serverInfo.name })
      get().pushLocalEvent(text)
      get().showToast(text)
    },
  }),
}

/** Whether both bring people to one server as the same person there. */
const leadsToSame = (one: SaveBookmark, other: SaveBookmark): boolean =>
  connectionHostKey(one.address) === connectionHostKey(other.address) &&
  one.nickname === other.nickname &&
  one.identityId === other.identityId &&
  one.useForumIdentity === other.useForumIdentity
