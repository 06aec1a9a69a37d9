import type { ForumIdentity } from '@brondal/shared/records/forum.ts'
import { readSetting } from '../settings/settings.ts'

/** An identity's id, or 'forum-' and the user id of the forum account. Empty until people choose. */
export const storedProfile = (): string => readSetting('brondal.settings.profiles.defaultId')

export const isForumProfile = (profile: string, forum: ForumIdentity | null): boolean =>
  profile === `forum-${forum?.userId}`
