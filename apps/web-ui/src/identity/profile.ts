import type { Bookmark } from '@brondal/shared/bookmarks/records.ts'
import type { ForumIdentity } from '@brondal/shared/forum/records.ts'
import type { IdentityInfo } from '@brondal/shared/identity/records.ts'
import { readSetting } from '../settings/settings.ts'

/** An identity's id, or 'forum-' and the user id of the forum account. Empty until people choose. */
export const storedProfile = (): string => readSetting('brondal.settings.profiles.defaultId')

export const forumProfileId = ({ userId }: ForumIdentity): string => `forum-${userId}`

export const isForumProfile = (profile: string, forum: ForumIdentity | null): boolean =>
  !!forum && profile === forumProfileId(forum)

/** The profile that a bookmark names, if any. An identity that was imported anew, or on another computer, has another id. */
export function namedIdentity(
  identities: IdentityInfo[],
  { identityId = '', identityUid }: Pick<Partial<Bookmark>, 'identityId' | 'identityUid'>,
): string {
  const named = identityId.trim()
  const isGone = named && !named.startsWith('forum-') && !identities.some(({ id }) => id === named)
  const same = isGone && identityUid && identities.find(({ uniqueId }) => uniqueId === identityUid)
  return same ? same.id : named
}
