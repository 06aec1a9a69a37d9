/*
 * Writes a list of forum badges as one short text and reads such text back. Both directions share
 * the mark and the length limit. Names are shortened and cleaned on the way out, so what comes
 * back may differ from what went in, while ids survive.
 */
import {
  badgeImageExtension,
  forumBadgeImageUrl,
  mergeDisplayBadges,
  writtenExtension,
} from '@brondal/forum-trust/badges.ts'
import type { ForumBadge } from '@brondal/shared/forum/records.ts'

const MARK = 'brd='
const LONGEST = 400
/** More than any account shows. */
const MOST_SHOWN = 16

/** How clients tell each other of their badges: 'brd=12:Early_Bird:png,40:Team:gif'. */
export function encodeClientBadgesProperty(badges: ForumBadge[]): string {
  if (badges.length === 0) return ''
  const write = (nameOf: (badge: ForumBadge) => string) =>
    MARK +
    badges
      .map((badge) => `${badge.id}:${nameOf(badge)}:${writtenExtension(badgeImageExtension(badge.imageUrl))}`)
      .join(',')
  const full = write(({ name, slug = '' }) => sanitizeBadgeName(name || slug) || 'b')
  // Names go all together or not at all. If the ids alone are still too long, the cut may fall in
  // the middle of an entry.
  return full.length <= LONGEST ? full : write(() => '').slice(0, LONGEST)
}

/** Anybody can write anything there. The images come from the forum all the same. */
export function parseClientBadgesProperty(property = ''): ForumBadge[] {
  const start = property.indexOf(MARK)
  if (start < 0) return []
  // The mark may stand behind other text. The limit counts from the mark and includes it.
  const entries = property.slice(start + MARK.length, start + LONGEST).split(',', MOST_SHOWN)
  return mergeDisplayBadges([], entries.flatMap(readEntry))
}

function sanitizeBadgeName(name: string): string {
  // Commas and colons would split an entry. ' Early:  Bird, ' becomes 'Early_Bird'.
  return name.trim().replace(/[,:=]/g, '').replace(/\s+/g, '_').slice(0, 32)
}

function unsanitizeBadgeName(name: string): string {
  return name.replaceAll('_', ' ').trim()
}

function readEntry(entry: string): ForumBadge[] {
  const [idText = '', name = '', extension] = entry.trim().split(':')
  const id = Number(idText)
  // An empty id reads as 0 and is dropped here too.
  if (!Number.isSafeInteger(id) || id <= 0) return []
  return [
    { id, name: unsanitizeBadgeName(name) || `Badge ${id}`, imageUrl: forumBadgeImageUrl(id, extension) },
  ]
}
