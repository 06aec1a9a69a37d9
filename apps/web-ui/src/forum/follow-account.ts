import type { EventHandlers, SetClientState } from '../store/subject.ts'

/** Whoever is logged in changes here, in another window, or by itself when the login has expired. */
export function followForumAccount(set: SetClientState): EventHandlers {
  return {
    'forum.accountChanged': (forumIdentity) => {
      set({ forumIdentity, forumBadgesRevision: Date.now() })
    },
  }
}
