import type { ForumIdentity } from '@brondal/shared/records/forum.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { readInOrder } from '../store/event-gate.ts'
import type { SetClientState, Subject } from '../store/subject.ts'

export type ForumStore = {
  forumIdentity: ForumIdentity | null
  /** Changes whenever the badges may have. */
  forumBadgesRevision: number
  loginForum(username: string, password: string): Promise<void>
}

/** The person's account, which is the same for every server. */
export const forum: Subject<ForumStore> = {
  store: (set) => ({
    forumIdentity: null,
    forumBadgesRevision: 0,
    async loginForum(username, password) {
      set({ forumIdentity: await brondalInvoke('forum.login', { username, password }) })
    },
  }),
  events: (set) => ({
    'forum.accountChanged': (forumIdentity) => set({ forumIdentity, forumBadgesRevision: Date.now() }),
  }),
  started: (set) => readInOrder(() => readForumAccount(set)),
}

async function readForumAccount(set: SetClientState): Promise<void> {
  if (!isServed('forum.getAccount')) return
  const forumIdentity = await brondalInvoke('forum.getAccount')
  set({ forumIdentity })
  if (forumIdentity && isServed('forum.syncBadges')) refreshBadges(set).catch(() => {})
}

async function refreshBadges(set: SetClientState) {
  const { badges } = await brondalInvoke('forum.syncBadges')
  set(({ forumIdentity }) => ({ forumIdentity: forumIdentity && { ...forumIdentity, badges } }))
}
