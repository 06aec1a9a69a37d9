import { SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import {
  type KeyboardEvent,
  type MouseEvent,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
} from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { holdNextLetters } from '../keyboard/early-letters.ts'
import { isLetter, isStillTyping } from '../keyboard/typing.ts'
import { useClientStore } from '../store/client-store.ts'
import { ChatComposer } from './ChatComposer.tsx'
import { ChatLines } from './ChatLines.tsx'
import { ChatTabs } from './ChatTabs.tsx'
import { isSameConversation } from './conversation.ts'
import './chat.css'

let hadKeyboard = false

/** The text chat of the active server tab. */
export function ChatPanel() {
  const field = useRef<HTMLTextAreaElement>(null)
  useLayoutEffect(() => {
    const element = field.current!
    // People go on at the end of what they have begun.
    element.selectionStart = element.value.length
    // Between two servers the chat is gone for a moment, and people write on.
    if (hadKeyboard && document.activeElement === document.body) element.focus()
    return () => {
      hadKeyboard = document.activeElement === element
      if (hadKeyboard) holdNextLetters()
    }
  }, [])
  useFollowedConversation(field)
  useEffect(
    () =>
      useClientStore.subscribe(({ writingAsked }, before) => {
        // What people are still typing may be meant for a field that has just gone.
        if (writingAsked !== before.writingAsked && !isStillTyping()) field.current?.focus()
      }),
    [],
  )
  return (
    <section
      className="chat"
      onClickCapture={writeOn}
      onAuxClickCapture={writeOn}
      onContextMenuCapture={writeOn}
      onKeyDownCapture={beginMessage}
    >
      <div className="chat-layout">
        <ChatLines />
        <div className="chat-bar">
          <ChatTabs onPick={() => field.current?.focus()} />
          <PartnerStatus />
        </div>
        <ChatComposer field={field} />
      </div>
    </section>
  )
}

/**
 * Whoever uses the mouse in the chat, on a link, a tab or a menu, writes on, unless they have marked something to copy
 * it.
 */
function writeOn({ currentTarget, target, detail, button }: MouseEvent) {
  const isByMouse = detail > 0 || button > 0
  // The emoji picker has a field of its own.
  const isInside = currentTarget.contains(target as Node)
  if (isByMouse && isInside && getSelection()?.isCollapsed !== false) useClientStore.getState().askToWrite()
}

/** After people have copied something, the keyboard is still in the log. The first letter brings it back. */
function beginMessage(event: KeyboardEvent) {
  if (isLetter(event) && (event.target as Element).closest('.chat-lines'))
    useClientStore.getState().askToWrite()
}

/**
 * When the open conversation goes, with its channel or under another id, its successor or the server's opens. Whoever
 * writes in a channel that goes stays there: nobody types on to the whole server what was meant for a few.
 */
function useFollowedConversation(field: RefObject<HTMLTextAreaElement | null>) {
  const active = useClientStore((state) => state.activeChatChannelId)
  const tabs = useClientStore((state) => state.chatTabs)
  useEffect(() => {
    if (!active || tabs.length === 0 || tabs.includes(active)) return
    const successor = tabs.find((id) => isSameConversation(id, active))
    const isWriting = document.activeElement === field.current || field.current?.value !== ''
    if (successor || !isWriting) useClientStore.getState().activateChat(successor ?? SERVER_CHAT_ID)
  }, [active, tabs, field])
}

/** What the partner of a private chat does. It has its place beside the tabs, so that no line moves. */
function PartnerStatus() {
  const t = useT()
  const partner = useClientStore(
    ({ activeChatChannelId, privateChatStatusByChannel }) =>
      privateChatStatusByChannel[activeChatChannelId ?? ''],
  )
  return (
    <output className="chat-partner-status">
      {partner &&
        t(partner.status === 'composing' ? 'chat.privateComposing' : 'chat.privateClosed', {
          nickname: partner.nickname,
        })}
    </output>
  )
}
