import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { Contact } from '../contacts/contact.ts'
import { formatContactTreeLabel } from '../contacts/display-name.ts'
import { t } from '../i18n/language.ts'
import { isClientTreeNode } from '../store/walk-tree.ts'

/** Wider than any window. */
const REPETITIVE_LENGTH = 8000

/** The text of a row. */
export function treeClientLabel(node: TreeNode, contact?: Contact): string {
  const { name, flags, meta } = node
  if (!isClientTreeNode(node)) return flags?.includes('align-repetitive') ? repeated(name) : name
  const label = contact
    ? formatContactTreeLabel(name, meta?.nickname?.trim() || name, meta?.awayMessage ?? '', contact)
    : name
  return flags?.includes('recording') ? `${t('channelTree.recordingTag')} ${label}` : label
}

function repeated(pattern: string): string {
  let text = pattern
  while (text && text.length < REPETITIVE_LENGTH) text += text
  return text
}
