import { type ChatTabId, isPrivateChat, SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import { MOST_MESSAGE_CHARACTERS } from '@brondal/shared/chat/limits.ts'
import { type KeyboardEvent, type RefObject, useEffect, useRef } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { keepBegun } from '../page/begun.ts'
import { useClientStore } from '../store/client-store.ts'
import { findNode, findOwnChannelId } from '../store/walk-tree.ts'
import { ChatEmojiPicker } from './ChatEmojiPicker.tsx'
import { currentConversationId } from './conversation.ts'
import { outgoingLength, prepareOutgoingChat, takeBack } from './outgoing.ts'

const COMPOSING_EVERY_MS = 2500

/** Where people write. Each conversation keeps what has been begun in it. */
export function ChatComposer({ field }: { field: RefObject<HTMLTextAreaElement | null> }) {
  const t = useT()
  const conversation = useClientStore((state) => state.activeChatChannelId)
  const connectionId = useClientStore((state) => state.activeConnectionId)
  const isConnected = useClientStore((state) => state.connectionState === 'connected')
  /** A server that was lost is still known. To the next one, people write on the way already. */
  const isKnown = useClientStore(
    ({ serverInfo, connectionState }) =>
      serverInfo !== null || (connectionState === 'connecting' && conversation === SERVER_CHAT_ID),
  )
  const channelHindrance = useChannelHindrance(conversation)
  const composingSentAt = useRef(-Infinity)
  /** What has last come back into the field. */
  const unsent = useRef('')

  const place = `${connectionId} ${conversation && currentConversationId(conversation)}`
  const chatDrafts = useClientStore((state) => state.chatDrafts)
  const chatByConnection = useClientStore((state) => state.chatByConnection)
  const draft = chatDrafts[place]?.text ?? ''
  const { keepChatDraft, sendChat } = useClientStore.getState()
  const length = outgoingLength(draft)
  const isTooLong = length > MOST_MESSAGE_CHARACTERS
  const hindrance = channelHindrance ?? (isConnected ? null : 'chat.disconnected')
  const canSend = !hindrance && draft.trim() !== '' && !isTooLong

  useEffect(() => keepBegun('chat', { chatDrafts, chatByConnection }), [chatDrafts, chatByConnection])

  function write(text: string) {
    keepChatDraft(place, text)
    const isDue = performance.now() - composingSentAt.current >= COMPOSING_EVERY_MS
    if (!isConnected || !conversation || !isPrivateChat(conversation) || !text.trim() || !isDue) return
    composingSentAt.current = performance.now()
    const status = { channelId: conversation, status: 'composing' } as const
    const { ask } = useClientStore.getState().shownTab()
    ask('connection.sendPrivateChatStatus', status).catch(() => {})
  }

  async function send() {
    if (!canSend) return
    const serverId = useClientStore.getState().serverInfo?.uniqueId
    const sending = sendChat(prepareOutgoingChat(draft))
    keepChatDraft(place, '')
    field.current?.focus()
    if (await sending) return
    const begun = useClientStore.getState().chatDrafts[place]?.text ?? ''
    const back = takeBack(draft, begun, unsent.current)
    unsent.current = back.unsent
    keepChatDraft(place, back.text, serverId)
  }

  function handleKey(event: KeyboardEvent) {
    // Enter also confirms a word of an input method, as for Japanese.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return
    event.preventDefault()
    send()
  }

  /** Goes in as if it were typed, so that it can be undone. */
  function insert(emoji: string) {
    field.current?.focus()
    document.execCommand('insertText', false, emoji)
  }

  const invitation = conversation === SERVER_CHAT_ID ? 'chat.serverPlaceholder' : 'chat.messagePlaceholder'
  const placeholder = t(hindrance ?? invitation)
  // Whoever is taken away in the middle of a message may end it, and take it along.
  const isElsewhere = channelHindrance !== null && draft === ''
  const isReadOnly = isElsewhere || !conversation || !(isConnected || isKnown)
  return (
    <div className="chat-composer">
      {/* It is there before its text, or screen readers would not read that. */}
      <output className="error">
        {hindrance && draft !== '' && t(hindrance)}
        {isTooLong && t('chat.tooLong', { length, most: MOST_MESSAGE_CHARACTERS })}
      </output>
      <ChatEmojiPicker disabled={isReadOnly} onPick={insert} />
      <textarea
        ref={field}
        rows={1}
        value={draft}
        placeholder={placeholder}
        aria-label={placeholder}
        aria-invalid={isTooLong}
        // Else Chromium writes down what people have begun.
        autoComplete="off"
        // What people have begun can still be copied, and the keyboard stays here when a server goes.
        readOnly={isReadOnly}
        onChange={({ target }) => write(target.value)}
        onKeyDown={handleKey}
      />
      <button type="button" disabled={!canSend} onClick={send}>
        {t('chat.send')}
      </button>
    </div>
  )
}

/** Whoever is in another channel would get no answer. Where people are is unknown at first. */
function useChannelHindrance(conversation: ChatTabId | null) {
  return useClientStore(({ tree, wantedChannelId }) => {
    const ownChannel = conversation?.startsWith('ch-') ? findOwnChannelId(tree) : null
    if (ownChannel === null || [ownChannel, wantedChannelId].includes(conversation)) return null
    return findNode(tree, conversation) ? 'chat.elsewhere' : 'serverError.noSuchChannel'
  })
}
