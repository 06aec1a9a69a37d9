import type { ForumIdentity } from '@brondal/shared/forum/records.ts'
import { readSetting } from '../settings/settings.ts'

/** An identity's id, or 'forum-' and the user id of the forum account. Empty until people choose. */
export const storedProfile = (): string => readSetting('brondal.settings.profiles.defaultId')

export const forumProfileId = ({ userId }: ForumIdentity): string => `forum-${userId}`

export const isForumProfile = (profile: string, forum: ForumIdentity | null): boolean =>
  !!forum && profile === forumProfileId(forum)
