import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import type { EventHandlers } from './event-handlers.ts'
import type { ConnectionActions, SetClientState } from './state.ts'

/** What belongs to the person and not to a server: the forum account and the bookmarks. */
export const createAccount = (
  set: SetClientState,
): Pick<ConnectionActions, 'saveBookmark' | 'deleteBookmark' | 'loginForum'> => ({
  async saveBookmark(bookmark) {
    set({ bookmarks: await brondalInvoke('bookmarks.save', bookmark) })
  },
  async deleteBookmark(id) {
    set({ bookmarks: await brondalInvoke('bookmarks.delete', id) })
  },
  async loginForum(username, password) {
    set({ forumIdentity: await brondalInvoke('forum.login', { username, password }) })
  },
})

/** The account and the voice are the same for every server. */
export const createAccountEvents = (set: SetClientState): EventHandlers => ({
  'forum.accountChanged': (forumIdentity) => set({ forumIdentity, forumBadgesRevision: Date.now() }),
  'voice.stateChanged': (voiceState) => set({ voiceState }),
})

export async function readForumAccount(set: SetClientState): Promise<void> {
  if (!isServed('forum.getAccount')) return
  const forumIdentity = await brondalInvoke('forum.getAccount')
  set({ forumIdentity })
  if (forumIdentity && isServed('forum.syncBadges')) refreshBadges(set).catch(() => {})
}

/** This can take long: the system may ask for a password before it gives those of the bookmarks. */
export async function readBookmarks(set: SetClientState): Promise<void> {
  if (isServed('bookmarks.list')) set({ bookmarks: await brondalInvoke('bookmarks.list') })
}

async function refreshBadges(set: SetClientState) {
  const { badges } = await brondalInvoke('forum.syncBadges')
  set(({ forumIdentity }) => ({ forumIdentity: forumIdentity && { ...forumIdentity, badges } }))
}
