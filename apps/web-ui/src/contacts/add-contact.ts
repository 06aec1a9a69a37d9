import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { t } from '../i18n/language.ts'
import { useClientStore } from '../store/client-store.ts'
import { isOwnClient, treeClientNickname, treeClientUniqueId } from '../store/walk-tree.ts'
import { touchContactsFromTree, upsertContact } from './contacts.ts'

/** Takes somebody who is there into the contacts, and answers who it is. Whoever is a contact already stays as set. */
export function addFromTreeNode(client: TreeNode): string | undefined {
  if (isOwnClient(client)) return
  const { serverInfo, pushLocalEvent } = useClientStore.getState()
  const uniqueId = treeClientUniqueId(client)
  if (!uniqueId) return pushLocalEvent(t('contacts.needsUniqueId'), 'warn') as undefined
  const nickname = treeClientNickname(client)
  const contact = upsertContact(uniqueId, { nickname })
  touchContactsFromTree([{ uniqueId, nickname }], serverInfo?.name)
  return contact.uniqueId
}
