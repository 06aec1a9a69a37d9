import { type ForumService, forumOf } from '../forum/service.ts'
import { t } from '../i18n/app-locale.ts'
import { Failure } from '../i18n/failure.ts'
import { errorMessage } from '../protocol/errors.ts'
import { showOwnBadges } from '../server/badges/own-badges.ts'
import type { LastConnectParams } from '../session/model/model.ts'
import type { TabSession } from '../session/session.ts'
import type { TabRegistry } from './registry.ts'

type ShownAccount = Pick<LastConnectParams, 'forumIdentity' | 'forumBadges'>

/** What a server gets to see of the person's account: its badges always, its proof when people connect as the account. */
export async function showAccount(forum: ForumService, isVisitor: boolean): Promise<ShownAccount> {
  const forumIdentity = isVisitor ? await forum.ensureFreshHandshakeIdentity() : undefined
  if (forumIdentity === null) throw new Failure('forum.missing')
  return { forumIdentity, forumBadges: forum.getBadges() }
}

/** For a server that people come back to by themselves. Whatever has become of the account, they come back. */
export async function renewAccount(
  forum: ForumService,
  { service }: TabSession,
  last: LastConnectParams,
): Promise<ShownAccount> {
  const isRefused = service.wasForumHandshakeRejected()
  try {
    if (last.forumIdentity && isRefused) throw new Failure('forumRefusal.plain')
    return await showAccount(forum, !!last.forumIdentity)
  } catch (error) {
    // The sentence goes on behind it.
    const reason = errorMessage(error).replace(/\.$/, '')
    service.pushEvent(t('forum.goingOnAs', { reason }), 'warn', 'connecting')
    return showAccount(forum, false)
  }
}

/** Every server shows the badges that people wear by now. */
export function followBadges({ application, tabs }: TabRegistry): void {
  const forum = forumOf(application)
  forum.onChanged(() => {
    for (const { session } of tabs.values()) showOwnBadges(session, forum.getBadges())
  })
}
