import type { Bookmark, SaveBookmark } from '@brondal/shared/bookmarks/records.ts'
import type { ForumIdentity } from '@brondal/shared/forum/records.ts'
import { PRODUCT } from '@brondal/shared/product.ts'
import { t } from '../i18n/language.ts'
import { FALLBACK_NICKNAME, isPlaceholderNickname } from '../identity/nickname.ts'
import { forumProfileId, isForumProfile, storedProfile } from '../identity/profile.ts'

/** A bookmark as people edit it. What it does without is an empty text here. */
export type BookmarkDraft = {
  label: string
  address: string
  /** Empty for the one that people have by then. */
  nickname: string
  password: string
  defaultChannel: string
  channelPassword: string
  /** An identity's id, or that of the forum account's profile. Empty for the one that is the default by then. */
  identityId: string
  connectOnStartup: boolean
}

export function newDraft(forum: ForumIdentity | null, nickname = ''): BookmarkDraft {
  return {
    label: t('bookmarks.newFavorite'),
    address: '',
    nickname,
    password: '',
    defaultChannel: '',
    channelPassword: '',
    identityId: storedProfile() || (forum ? forumProfileId(forum) : ''),
    connectOnStartup: false,
  }
}

export function draftFromBookmark(bookmark: Bookmark, forum: ForumIdentity | null): BookmarkDraft {
  const { label, address, nickname, useForumIdentity } = bookmark
  return {
    label,
    address,
    nickname: isPlaceholderNickname(nickname) ? '' : nickname,
    password: bookmark.password ?? '',
    defaultChannel: bookmark.defaultChannel ?? '',
    channelPassword: bookmark.channelPassword ?? '',
    identityId: useForumIdentity && forum ? forumProfileId(forum) : (bookmark.identityId ?? ''),
    connectOnStartup: bookmark.connectOnStartup ?? false,
  }
}

/** What is to be kept of a draft. `stored` is the bookmark that it changes. */
export function bookmarkFromDraft(
  draft: BookmarkDraft,
  stored: Bookmark | undefined,
  forum: ForumIdentity | null,
): SaveBookmark {
  const { password, channelPassword } = draft
  return {
    ...(stored && { id: stored.id }),
    label: draft.label.trim(),
    address: draft.address.trim(),
    nickname: draft.nickname.trim() || FALLBACK_NICKNAME,
    defaultChannel: draft.defaultChannel || undefined,
    identityId: draft.identityId || undefined,
    useForumIdentity: isForumProfile(draft.identityId, forum) || undefined,
    connectOnStartup: draft.connectOnStartup,
    // A password that is locked away just now looks empty here. Only one that is named is changed.
    ...((!stored || password !== (stored.password ?? '')) && { password: password || undefined }),
    ...(channelPassword !== (stored?.channelPassword ?? '') && {
      channelPassword: channelPassword || undefined,
    }),
  }
}

export function formatForumOption({ username, isStaff, isPremium }: ForumIdentity): string {
  const tags = [isStaff && 'Stuff', isPremium && 'Premium'].filter(Boolean)
  return `${username}${tags.length > 0 ? ` (${tags.join(', ')})` : ''} (${PRODUCT.brand} Forum)`
}
