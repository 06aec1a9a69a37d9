import { SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import { useEffect, useRef } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { heldLetters } from '../keyboard/early-letters.ts'
import { isField, typingNow } from '../keyboard/typing.ts'
import { useViewPreferences } from '../settings/view-preferences.ts'
import { useClientStore } from '../store/client-store.ts'
import { writeInMainWindow } from '../store/hand-over.ts'
import { findOwnChannelId } from '../store/walk-tree.ts'

/** Letters go from the lines to the message field. */
const CHAT = '.chat-lines, .chat-composer textarea'

/**
 * Whoever comes to a server or into a channel, whichever way, writes there. So they do when the tab or the tree that had
 * the keyboard has gone.
 */
export function useKeyboardInChat(): void {
  const connectionId = useClientStore((state) => state.activeConnectionId)
  const isConnected = useClientStore((state) => state.connectionState === 'connected')
  const isConnecting = useClientStore((state) => state.connectionState === 'connecting')
  const ownChannelId = useClientStore((state) => findOwnChannelId(state.tree))
  const tabCount = useClientStore((state) => state.connections.length)
  const [{ channelTreePoppedOut }] = useViewPreferences()
  useEffect(() => {
    // People write on the way already. They arrive in the server's chat.
    if (connectionId && isConnecting)
      useClientStore
        .getState()
        .openChat(SERVER_CHAT_ID)
        .catch(() => {})
  }, [connectionId, isConnecting])
  useEffect(() => {
    if (connectionId && (isConnected || isConnecting)) return bringToChat()
  }, [connectionId, isConnected, isConnecting, ownChannelId, tabCount, channelTreePoppedOut])
}

/** The same for the tree in a window of its own. A main window that people have hidden stays so. */
export function useKeyboardInMainWindow(): void {
  const ownChannelId = useClientStore((state) => findOwnChannelId(state.tree))
  const writingAsked = useClientStore((state) => state.writingAsked)
  const before = useRef<string>(null)
  useEffect(() => {
    const hasMoved = before.current !== null && ownChannelId !== null
    before.current = ownChannelId
    if (!hasMoved || !document.hasFocus() || isBusy()) return
    brondalInvoke('app.focusMainWindow').catch(() => {})
    writeInMainWindow()
  }, [ownChannelId, writingAsked])
}

/** Whoever is busy with something else gets there when that is done. Answers what ends the wait. */
function bringToChat(): () => void {
  const closing = new AbortController()
  const { signal } = closing
  const isThere = () => Boolean(document.activeElement?.closest(CHAT))
  function look() {
    if (signal.aborted) return
    if (!isThere() && !isBusy()) useClientStore.getState().askToWrite()
    if (isThere()) closing.abort()
  }
  // No event tells that a dialog or a name's field has gone. In the middle of that, the next field would get no caret.
  const watcher = new MutationObserver(() => setTimeout(look))
  watcher.observe(document, { childList: true, subtree: true })
  signal.addEventListener('abort', () => watcher.disconnect())
  for (const type of ['keyup', 'pointerup']) window.addEventListener(type, look, { capture: true, signal })
  look()
  return () => closing.abort()
}

/** Whether people write elsewhere, or would not see what they write in the chat. */
function isBusy(): boolean {
  const { activeElement, fullscreenElement } = document
  const isInDialog = document.querySelector('dialog[open]') ?? activeElement?.closest('[role="dialog"]')
  // Letters that are held wait for the chat.
  const isTyping = heldLetters() === undefined ? typingNow() !== 'nothing' : isField(activeElement!)
  return Boolean(fullscreenElement || isInDialog) || isTyping
}
