import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { withoutDirections } from '@brondal/shared/i18n/directions.ts'
import { t } from '../i18n/language.ts'
import { treeClientNickname } from '../store/walk-tree.ts'

/** Our own nickname, from our row of the tree or, before that is there, from the status text. */
export function selfNickname(node: TreeNode | null | undefined, statusText: string): string {
  const nickname = node && (treeClientNickname(node).trim() || node.name.trim())
  if (nickname) return nickname
  const text = withoutDirections(statusText)
  const [before = '', after] = withoutDirections(t('status.connectedAs', { nickname: '\x01' })).split('\x01')
  const isOurs = after !== undefined && text.startsWith(before) && text.endsWith(after)
  return isOurs ? text.slice(before.length, text.length - after.length).trim() : ''
}
