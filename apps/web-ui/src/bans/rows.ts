import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { BanEntry } from '@brondal/shared/records/keys-bans-clients.ts'
import type { TreeNode } from '@brondal/shared/records/tree-info.ts'
import { findInTree, isOwnClient, treeClientNickname, treeClientUniqueId } from '../channel-tree/walk.ts'

export type SelfIdentity = { nickname: string; uniqueId: string }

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
  const texts = [ban.name, ban.uid, ban.ip, ban.reason, ban.invokerName, String(ban.banId)]
  return texts.filter(Boolean).join(' ').toLowerCase().includes(search.trim().toLowerCase())
}

export const bannedTarget = ({ name, uid, ip }: BanEntry) =>
  [name, uid, ip].filter(Boolean).join(' · ') || '—'

const UNITS = [
  [86_400, 'd'],
  [3600, 'h'],
  [60, 'm'],
  [1, 's'],
] as const

/** In its largest unit, rounded down. */
export function durationText(seconds: number, t: (key: TextKey) => string): string {
  const unit = UNITS.find(([length]) => seconds >= length)
  return unit ? `${Math.floor(seconds / unit[0])}${unit[1]}` : t('banList.permanent')
}
