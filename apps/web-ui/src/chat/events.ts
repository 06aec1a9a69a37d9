import {
  normalizePrivateChatChannelId,
  pmChannelIdFromClid,
  pmChannelIdFromUid,
  SERVER_CHAT_ID,
} from '@brondal/shared/chat/conversation-id.ts'
import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { t } from '../i18n/language.ts'
import { showOsNotification } from '../notifications/notify.ts'
import { playSound } from '../sound-packs/play-sound.ts'
import type { EventHandlers, GetClientState, SetClientState } from '../store/subject.ts'
import { chatTabLabelFromTree, findNode, uidForClientClid } from '../store/walk-tree.ts'
import { isOfOthers, isPrivateMessage, shouldIgnoreChatMessage } from './filter.ts'
import { withLine } from './lines.ts'
import { plainText } from './markup/plain-text.ts'
import { type ChatUiSnapshot, defaultChatUi, isFullOfChats, rememberChatUi, withChat } from './open-chats.ts'
import { isBegunIn } from './writing.ts'

const TYPING_SHOWN_MS = 5000

/** Files the lines of all chats, each in its own tab, and tells of what people would miss. */
export function createChatEvents(set: SetClientState, get: GetClientState): EventHandlers {
  /** The line itself stays in the main process until people come to that tab. */
  function noteElsewhere(connectionId: string, message: ChatMessage) {
    if (!isOfOthers(message) || shouldIgnoreChatMessage(message, [])) return
    const { channelId, author } = message
    const { chatByConnection } = get()
    const before = chatByConnection[connectionId] ?? defaultChatUi()
    const opened = withChat(before, channelId, isBegunIn(connectionId, get()))
    if (!opened) return
    playSound('message.received')
    const partner = isPrivateMessage(message) && { [channelId]: author }
    const chat = {
      ...opened,
      chatTabLabels: { ...opened.chatTabLabels, ...partner },
      unreadChatTabs: withId(opened.unreadChatTabs, channelId),
    }
    set({ chatByConnection: rememberChatUi(chatByConnection, connectionId, chat) })
    if (opened !== before) tellWhenFull(chat, connectionId)
    tellOfMessage(get, message, connectionId)
  }

  /** The lines of whoever does not get in wait in the main process, until people open a chat with them. */
  function tellWhenFull(chat: ChatUiSnapshot, connectionId: string | null) {
    if (isFullOfChats(chat, isBegunIn(connectionId, get()))) get().pushLocalEvent(t('chat.tooMany'), 'warn')
  }

  function show(message: ChatMessage) {
    const { tree, activeChatChannelId, activeConnectionId, isChatAtEnd } = get()
    const olderId = message.channelId
    const channelId = normalizePrivateChatChannelId(olderId, (clientId) => uidForClientClid(tree, clientId))
    if (channelId.startsWith('ch-') && !findNode(tree, channelId)) return

    // As soon as the partner's unique id is known, the conversation goes on under that one.
    const nowCalled = (id: string) => (id === olderId ? channelId : id)
    // Before a server is reached, its chat tells how that goes.
    const isShown = nowCalled(activeChatChannelId ?? SERVER_CHAT_ID) === channelId
    const isIgnored = isOfOthers(message) && shouldIgnoreChatMessage(message, tree)
    if (isIgnored && !isShown) return
    const isMissed = isOfOthers(message) && !isIgnored && !(isShown && isChatAtEnd && document.hasFocus())
    const line = { ...message, channelId }
    const state = get()
    const before = {
      chatTabs: [...new Set(state.chatTabs.map(nowCalled))],
      chatTabLabels: state.chatTabLabels,
      unreadChatTabs: [...new Set(state.unreadChatTabs.map(nowCalled))],
      activeChatChannelId: isShown ? channelId : activeChatChannelId,
    }
    const opened = withChat(before, channelId, isBegunIn(activeConnectionId, state))
    if (!opened) return
    if (isOfOthers(message) && !isIgnored) playSound('message.received')
    const isSent = message.own && !message.isUnsent
    if (isSent && message.targetMode !== 3) playSound('message.sent')
    const { [olderId]: olderLabel, ...labels } = opened.chatTabLabels
    const partner = isPrivateMessage(message) && isOfOthers(message) ? message.author : undefined
    // What the partner was writing is here.
    const { [channelId]: written, ...others } = state.privateChatStatusByChannel
    const label = partner ?? chatTabLabelFromTree(tree, channelId) ?? labels[channelId] ?? olderLabel
    const chat = {
      ...opened,
      chatTabLabels: label ? { ...labels, [channelId]: label } : labels,
      unreadChatTabs: isMissed ? withId(opened.unreadChatTabs, channelId) : opened.unreadChatTabs,
    }
    set({
      ...chat,
      chatMessages: isShown ? withLine(state.chatMessages, line) : state.chatMessages,
      ...(written && isOfOthers(message) && { privateChatStatusByChannel: others }),
      chatByConnection: rememberChatUi(state.chatByConnection, activeConnectionId, chat),
    })
    if (opened !== before) tellWhenFull(chat, activeConnectionId)
    if (isMissed) tellOfMessage(get, line, activeConnectionId)
    else if (isSent && isPrivateMessage(line))
      showOsNotification(line.author, plainText(line.text), 'chat-sent')
  }

  return {
    'chat.messageAdded': (message) => {
      const { connectionId } = message
      if (connectionId && connectionId !== get().activeConnectionId) noteElsewhere(connectionId, message)
      else show(message)
    },
  }
}

function tellOfMessage(get: GetClientState, message: ChatMessage, connectionId: string | null) {
  const { channelId, author, text } = message
  if (!isPrivateMessage(message)) return
  showOsNotification(author, plainText(text), 'chat', {
    name: `${connectionId} ${channelId}`,
    isOutOfSight: true,
    open: () => get().writeInChatOf(connectionId, channelId, author),
  })
}

/** Shows who is writing, for a moment. */
export const followPartners = (set: SetClientState, get: GetClientState): EventHandlers => ({
  'connection.privateChatStatusChanged': ({ uniqueId, clientId, status, nickname }) => {
    const tabId = uniqueId.trim() ? pmChannelIdFromUid(uniqueId) : pmChannelIdFromClid(clientId)
    if (!get().chatTabs.includes(tabId)) return
    const entry = { nickname: nickname.trim() || t('info.unknown'), status, updatedAt: Date.now() }
    set(({ privateChatStatusByChannel }) => ({
      privateChatStatusByChannel: { ...privateChatStatusByChannel, [tabId]: entry },
    }))
    setTimeout(() => {
      const { [tabId]: latest, ...others } = get().privateChatStatusByChannel
      if (latest === entry) set({ privateChatStatusByChannel: others })
    }, TYPING_SHOWN_MS)
  },
})

const withId = (ids: string[], id: string) => [...new Set([...ids, id])]
