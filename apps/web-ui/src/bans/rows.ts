/*
 * Finds out who the user is from the channel tree, compares that with who made a ban, and turns
 * bans into text to search and to show. `findSelfIdentity` gives empty texts when the tree holds
 * no own client, and `isOwnBan` relies on that: it takes neither empty text for a match.
 */
import type { BanEntry } from '@brondal/shared/bans/records.ts'
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { findInTree, isOwnClient, treeClientNickname, treeClientUniqueId } from '../store/walk-tree.ts'

type SelfIdentity = { nickname: string; uniqueId: string }

export function findSelfIdentity(tree: TreeNode[]): SelfIdentity {
  const own = findInTree(tree, (node) => node.type === 'user' && isOwnClient(node))
  if (!own) return { nickname: '', uniqueId: '' }
  return {
    nickname: treeClientNickname(own).trim() || own.name.trim(),
    uniqueId: treeClientUniqueId(own) ?? '',
  }
}

/** Whether people have made the ban themselves. Older servers tell only the name. */
export function isOwnBan(
  { invokerUid, invokerName }: BanEntry,
  { nickname, uniqueId }: SelfIdentity,
): boolean {
  if (uniqueId && invokerUid === uniqueId) return true
  return nickname !== '' && invokerName?.toLowerCase() === nickname.toLowerCase()
}

export function matchesSearch(ban: BanEntry, search: string): boolean {
  // Joined with spaces, so a search may run across neighbouring fields: 'eve e=' finds a ban with
  // the last nickname Eve and the uid e=.
  const texts = [ban.name, ban.lastNickname, ban.uid, ban.ip, ban.reason, ban.invokerName, String(ban.banId)]
  return texts.filter(Boolean).join(' ').toLowerCase().includes(search.trim().toLowerCase())
}

/** Whom a ban keeps out. A unique id says little, so there stands who it was. */
export function bannedTarget({ name, uid, ip, lastNickname }: BanEntry): string {
  const person = uid && lastNickname ? `${lastNickname} (${uid})` : uid
  return [name, person, ip].filter(Boolean).join(' · ') || '—'
}

const UNITS = [
  [86_400, 'd'],
  [3600, 'h'],
  [60, 'm'],
  [1, 's'],
] as const

/** In its largest unit, rounded down. */
export function durationText(seconds: number, t: (key: TextKey) => string): string {
  // The units run from large to small, so the first that fits is the largest: 90,000 seconds reach
  // 86,400, and 1.04 rounds down to '1d'. Zero and negative numbers reach no unit and read as
  // permanent.
  const unit = UNITS.find(([length]) => seconds >= length)
  return unit ? `${Math.floor(seconds / unit[0])}${unit[1]}` : t('banList.permanent')
}
