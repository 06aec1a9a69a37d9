import type { ForumIdentity } from '@brondal/shared/forum/records.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import type { Subject } from '../store/subject.ts'
import { followForumAccount } from './follow-account.ts'

type ForumStore = {
  forumIdentity: ForumIdentity | null
  /** Changes whenever the badges may have. */
  forumBadgesRevision: number
  /** This can take long: the system may ask for a password before it gives the stored login. */
  readForumAccount(): Promise<void>
  loginForum(username: string, password: string): Promise<void>
}

/** The person's account, which is the same for every server. */
export const forum: Subject<ForumStore> = {
  settingsPages: {
    forum: {
      section: 'general',
      place: 10,
      icon: 'client-client_info_forum_account',
      load: async () => (await import('./ForumSettings.tsx')).ForumSettings,
    },
  },

  store: (set) => ({
    forumIdentity: null,
    forumBadgesRevision: 0,
    async readForumAccount() {
      if (isServed('forum.getAccount')) set({ forumIdentity: await brondalInvoke('forum.getAccount') })
    },
    async loginForum(username, password) {
      set({ forumIdentity: await brondalInvoke('forum.login', { username, password }) })
    },
  }),
  events: followForumAccount,
  started(_, get) {
    // The window waits for nothing that may ask for a password.
    get().readForumAccount().catch(console.error)
  },
}
