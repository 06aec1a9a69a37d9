import { join } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import { toContractBadge } from '@brondal/forum-trust/badges.ts'
import type { ForumIdentity } from '@brondal/shared/forum/records.ts'
import { listeners } from '../application/listeners.ts'
import { Failure } from '../i18n/failure.ts'
import type { SecretStore } from '../settings/secret-store.ts'
import { type AccountBadges, badgesOfDocument, displayBadges } from './account-badges.ts'
import type { ForumSession } from './session.ts'
import { deleteForumSession, readForumSession, writeForumSession } from './session-file.ts'

/** One login. Whoever logs in anew gets another one, even into the same account. */
export type Login = { session: ForumSession; badges: AccountBadges; renewing?: Promise<boolean> }

export type LoginState = ReturnType<typeof createLoginState>

/** Who is logged in. Whatever changes here is stored, and told to everybody who shows it. */
export function createLoginState(settingsFolder: string, secretStore: Promise<SecretStore>) {
  const path = join(settingsFolder, 'forum-session.bin')
  const onChanged = listeners<[account: ForumIdentity | null]>()
  let login: Login | null = null
  let told: ForumIdentity | null = null
  /** What people have wanted last: to log in or out. */
  let newestWish = {}

  function put(next: Login | null) {
    login = next
    const account = login && toForumIdentity(login)
    if (isDeepStrictEqual(account, told)) return
    told = account
    onChanged.tell(account)
  }

  async function save() {
    const store = await secretStore
    if (login) writeForumSession(path, store, login.session)
  }

  const atStart = newestWish
  const opened = secretStore.then((store) => {
    if (newestWish !== atStart) return
    const session = readForumSession(path, store)
    if (session) put({ session, badges: badgesOfDocument(session.badges) })
  })

  return {
    /** There once the system's secret store has opened, which may have to ask the user for a password first. */
    opened,
    onChanged,
    current: () => login,

    async logIn(ask: () => Promise<ForumSession>): Promise<Login> {
      const wish = {}
      newestWish = wish
      const session = await ask()
      if (newestWish !== wish) throw new Failure('forum.otherLogin')
      const next = { session, badges: badgesOfDocument(session.badges) }
      put(next)
      await save()
      return next
    },

    /** The forum hears nothing of it: other installations stay logged in. */
    logOut() {
      newestWish = {}
      deleteForumSession(path)
      put(null)
    },

    /** Throws when people have logged in or out since: an answer counts for the login that has asked for it. */
    change(asking: Login, session: Partial<ForumSession>, badges = asking.badges) {
      if (asking !== login) throw new Failure('forum.otherLogin')
      asking.badges = badges
      asking.session = { ...asking.session, ...session, badges: displayBadges(badges) }
      put(asking)
      void save()
    },
  }
}

/** The account as the pages show it, without its keys. */
export function toForumIdentity({ session, badges }: Login): ForumIdentity {
  const { username, userId, email, avatarUrl, verified, isStaff, isPremium } = session
  return {
    username,
    userId,
    email,
    avatarUrl,
    verified,
    isStaff,
    isPremium,
    badges: displayBadges(badges).map(toContractBadge),
  }
}
