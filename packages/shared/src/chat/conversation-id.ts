/**
 * Names a conversation: 'server-root', 'ch-' and a channel id, or a private one by the partner's unique id
 * ('pm-uid-…') or, while that is unknown, by the client id ('pm-…').
 */
export type ChatTabId = string

export const SERVER_CHAT_ID: ChatTabId = 'server-root'

export function isPrivateChat(id: ChatTabId): boolean {
  return id.startsWith('pm-')
}

export function pmChannelIdFromUid(uid: string): ChatTabId {
  return `pm-uid-${encodeURIComponent(uid.trim())}`
}

export function pmChannelIdFromClid(clid: number): ChatTabId {
  return `pm-${clid}`
}

export function parsePmUid(id: ChatTabId): string | null {
  const [, encoded] = /^pm-uid-(.+)$/s.exec(id) ?? []
  if (encoded === undefined) return null
  try {
    return decodeURIComponent(encoded).trim() || null
  } catch {
    return null
  }
}

export function parsePmClid(id: ChatTabId): number | null {
  const clid = Number(/^pm-(\d+)$/.exec(id)?.[1])
  return Number.isSafeInteger(clid) && clid > 0 ? clid : null
}

/** Client ids change with every visit. Under the unique id people find their conversation again. */
export function normalizePrivateChatChannelId(
  id: ChatTabId,
  uidOfClient: (clid: number) => string | null | undefined,
): ChatTabId {
  const clid = parsePmClid(id)
  const uid = clid === null ? '' : (uidOfClient(clid) ?? '').trim()
  return uid === '' ? id : pmChannelIdFromUid(uid)
}
