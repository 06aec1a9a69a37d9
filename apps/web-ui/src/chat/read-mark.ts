import { useEffect } from 'react'
import { useClientStore } from '../store/client-store.ts'

/** Whether the open conversation is marked as unread. It loses its mark as soon as people see its newest line. */
export function useReadMark(): boolean {
  const isAtEnd = useClientStore((state) => state.isChatAtEnd)
  const isMarked = useClientStore(({ unreadChatTabs, activeChatChannelId }) =>
    unreadChatTabs.includes(activeChatChannelId ?? ''),
  )
  useEffect(() => {
    if (!isMarked || !isAtEnd) return
    const { markChatRead } = useClientStore.getState()
    if (document.hasFocus()) return markChatRead()
    const waiting = new AbortController()
    window.addEventListener('focus', markChatRead, { signal: waiting.signal })
    return () => waiting.abort()
  }, [isMarked, isAtEnd])
  return isMarked
}
