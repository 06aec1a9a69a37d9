import {
  normalizePrivateChatChannelId,
  pmChannelIdFromClid,
  pmChannelIdFromUid,
  SERVER_CHAT_ID,
} from '@brondal/shared/chat/conversation-id.ts'
import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { t } from '../i18n/language.ts'
import { showOsNotification } from '../notifications/notify.ts'
import type { EventHandlers, GetClientState, SetClientState } from '../store/subject.ts'
import { chatTabLabelFromTree, findNode, uidForClientClid } from '../store/walk-tree.ts'
import { isOfOthers, isPrivateMessage, shouldIgnoreChatMessage } from './filter.ts'
import { withLine } from './lines.ts'
import { plainText } from './markup/plain-text.ts'
import { defaultChatUi, rememberChatUi } from './open-chats.ts'

const TYPING_SHOWN_MS = 5000

/** Files the lines of all chats, each in its own tab, and tells of what people would miss. */
export function createChatEvents(set: SetClientState, get: GetClientState): EventHandlers {
  /** The line itself stays in the main process until people come to that tab. */
  function noteElsewhere(connectionId: string, message: ChatMessage) {
    if (!isOfOthers(message) || shouldIgnoreChatMessage(message, [])) return
    const { channelId, author } = message
    set(({ chatByConnection }) => {
      const chat = chatByConnection[connectionId] ?? defaultChatUi()
      const isNamed = channelId in chat.chatTabLabels || !isPrivateMessage(message)
      return {
        chatByConnection: rememberChatUi(chatByConnection, connectionId, {
          ...chat,
          chatTabs: withId(chat.chatTabs, channelId),
          chatTabLabels: isNamed ? chat.chatTabLabels : { ...chat.chatTabLabels, [channelId]: author },
          unreadChatTabs: withId(chat.unreadChatTabs, channelId),
        }),
      }
    })
    tellOfMessage(get, message, connectionId)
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
    set((state) => {
      const { [olderId]: olderLabel, ...labels } = state.chatTabLabels
      const partner = isPrivateMessage(message) && isOfOthers(message) ? message.author : undefined
      const label = labels[channelId] ?? olderLabel ?? partner ?? chatTabLabelFromTree(tree, channelId)
      const unread = state.unreadChatTabs.map(nowCalled)
      const chat = {
        chatTabs: withId(state.chatTabs.map(nowCalled), channelId),
        chatTabLabels: label ? { ...labels, [channelId]: label } : labels,
        unreadChatTabs: isMissed ? withId(unread, channelId) : unread,
        activeChatChannelId: isShown ? channelId : state.activeChatChannelId,
      }
      return {
        ...chat,
        chatMessages: isShown ? withLine(state.chatMessages, line) : state.chatMessages,
        chatByConnection: rememberChatUi(state.chatByConnection, state.activeConnectionId, chat),
      }
    })
    if (isMissed) tellOfMessage(get, line, activeConnectionId)
    else if (line.own && isPrivateMessage(line))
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
