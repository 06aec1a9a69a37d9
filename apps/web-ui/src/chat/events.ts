import {
  normalizePrivateChatChannelId,
  pmChannelIdFromClid,
  pmChannelIdFromUid,
  SERVER_CHAT_ID,
} from '@brondal/shared/chat/conversation-id.ts'
import type { ChatMessage } from '@brondal/shared/records/chat.ts'
import type { TreeNode } from '@brondal/shared/records/tree-info.ts'
import {
  chatTabLabelFromTree,
  findNode,
  findOwnClient,
  treeClientNickname,
  uidForClientClid,
} from '../channel-tree/walk.ts'
import { t } from '../i18n/language.ts'
import {
  chatMessageMatchesHighlight,
  readHighlightWords,
  showOsNotification,
} from '../notifications/notify.ts'
import { readSetting } from '../settings/settings.ts'
import type { EventHandlers, GetClientState, SetClientState } from '../store/subject.ts'
import { isPrivateMessage, shouldIgnoreChatMessage } from './filter.ts'
import { defaultChatUi, rememberChatUi } from './open-chats.ts'

const TYPING_SHOWN_MS = 5000

/** Files the lines of all chats, each in its own tab. */
export function createChatEvents(set: SetClientState, get: GetClientState): EventHandlers {
  /** The line itself stays in the main process until people come to that tab. */
  function markUnread(connectionId: string, message: ChatMessage) {
    if (message.system || shouldIgnoreChatMessage(message, [])) return
    const { channelId, author, own } = message
    set(({ chatByConnection }) => {
      const chat = chatByConnection[connectionId] ?? defaultChatUi()
      const isNamed = channelId in chat.chatTabLabels || own || !isPrivateMessage(message)
      return {
        chatByConnection: rememberChatUi(chatByConnection, connectionId, {
          ...chat,
          chatTabs: withId(chat.chatTabs, channelId),
          chatTabLabels: isNamed ? chat.chatTabLabels : { ...chat.chatTabLabels, [channelId]: author },
          unreadChatTabs:
            chat.activeChatChannelId === channelId
              ? chat.unreadChatTabs
              : withId(chat.unreadChatTabs, channelId),
        }),
      }
    })
  }

  function show(message: ChatMessage) {
    const { tree, activeChatChannelId } = get()
    const { own, system, author, text } = message
    const olderId = message.channelId
    const channelId = normalizePrivateChatChannelId(olderId, (clientId) => uidForClientClid(tree, clientId))
    const isOfOthers = !own && !system
    if (channelId.startsWith('ch-') && !findNode(tree, channelId)) return
    if (isOfOthers && shouldIgnoreChatMessage(message, tree)) return

    // As soon as the partner's unique id is known, the conversation goes on under that one.
    const nowCalled = (id: string) => (id === olderId ? channelId : id)
    const isPrivate = isPrivateMessage(message)
    // Before a server is reached, its chat tells how that goes.
    const isShown = nowCalled(activeChatChannelId ?? SERVER_CHAT_ID) === channelId
    const line = { ...message, channelId, ...(isOfOthers && { highlighted: concernsUs(text, tree) }) }
    set((state) => {
      const { [olderId]: olderLabel, ...labels } = state.chatTabLabels
      const label =
        labels[channelId] ??
        olderLabel ??
        (isPrivate && isOfOthers ? author : chatTabLabelFromTree(tree, channelId))
      const chat = {
        chatTabs: withId(state.chatTabs.map(nowCalled), channelId),
        chatTabLabels: label ? { ...labels, [channelId]: label } : labels,
        unreadChatTabs: isShown
          ? state.unreadChatTabs.filter((id) => nowCalled(id) !== channelId)
          : withId(state.unreadChatTabs.map(nowCalled), channelId),
        activeChatChannelId: isShown ? channelId : state.activeChatChannelId,
      }
      return {
        ...chat,
        chatMessages: isShown ? withLine(state.chatMessages, line) : state.chatMessages,
        chatByConnection: rememberChatUi(state.chatByConnection, state.activeConnectionId, chat),
      }
    })
    if (isPrivate && !system && (own || !isShown))
      showOsNotification(t('notifications.chat'), `${author}: ${text}`, own ? 'chat-sent' : 'chat')
  }

  return {
    'chat.messageAdded': (message) => {
      const { connectionId } = message
      if (connectionId && connectionId !== get().activeConnectionId) markUnread(connectionId, message)
      else show(message)
    },
  }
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

/** The line may have come with all the others already. */
const withLine = (lines: ChatMessage[], line: ChatMessage) =>
  lines.some(({ id }) => id === line.id) ? lines : [...lines, line]

/** Whether a line holds our nickname, or a word that we want to be told of. */
function concernsUs(text: string, tree: TreeNode[]): boolean {
  if (!readSetting('brondal.settings.chat.highlightName')) return false
  const own = findOwnClient(tree)
  return chatMessageMatchesHighlight(text, readHighlightWords(), own ? treeClientNickname(own) : '')
}
