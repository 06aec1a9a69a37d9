import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { isPrivateChat, parsePmClid, parsePmUid } from '@brondal/shared/chat/conversation-id.ts'
import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { getContact } from '../contacts/contacts.ts'
import { findClient, treeClientNickname, treeClientUniqueId, uidForClientClid } from '../store/walk-tree.ts'

export const isPrivateMessage = ({ targetMode, channelId }: ChatMessage): boolean =>
  targetMode === 1 || isPrivateChat(channelId)

export const isOfOthers = ({ own, system }: ChatMessage): boolean => !own && !system

/** Whether a line is of somebody whose chat people do not want to read. */
export function shouldIgnoreChatMessage(message: ChatMessage, tree: TreeNode[]): boolean {
  const contact = getContact(senderOf(message, tree))
  if (!contact) return false
  return isPrivateMessage(message) ? contact.ignore.privateChat : contact.ignore.serverChannelChat
}

function senderOf({ authorUid, channelId, author }: ChatMessage, tree: TreeNode[]): string | null {
  const clientId = parsePmClid(channelId)
  return (
    authorUid ||
    parsePmUid(channelId) ||
    (clientId && uidForClientClid(tree, clientId)) ||
    findUniqueIdByNickname(tree, author)
  )
}

function findUniqueIdByNickname(tree: TreeNode[], nickname: string): string | null {
  const wanted = nickname.trim().toLowerCase()
  const client = findClient(
    tree,
    (node) =>
      wanted !== '' &&
      treeClientNickname(node).trim().toLowerCase() === wanted &&
      treeClientUniqueId(node) !== null,
  )
  return client && treeClientUniqueId(client)
}
