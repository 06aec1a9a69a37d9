import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { useMemo } from 'react'
import { useUnloggedKinds } from '../notifications/event-kinds.ts'
import { useSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { isSameConversation } from './conversation.ts'
import { isOfOthers, shouldIgnoreChatMessage } from './filter.ts'

/** The lines of the open conversation without those that people ignore, whenever they were written. */
export function useOpenLines(): ChatMessage[] {
  const messages = useClientStore((state) => state.chatMessages)
  const conversation = useClientStore((state) => state.activeChatChannelId)
  const connectionId = useClientStore((state) => state.activeConnectionId)
  const contacts = useSetting('brondal.contacts.v1')
  const unloggedKinds = useUnloggedKinds()
  // Some lines only tell the nickname of their author.
  const hasTree = useClientStore(({ tree }) => tree.length > 0)

  return useMemo(() => {
    const { tree } = useClientStore.getState()
    const isAnyoneIgnored = contacts.some(({ ignore }) => ignore.privateChat || ignore.serverChannelChat)
    return messages.filter(
      (line) =>
        // Right after a change of conversation, the store still has the lines of the one before.
        (!conversation || isSameConversation(line.channelId, conversation)) &&
        (!line.connectionId || !connectionId || line.connectionId === connectionId) &&
        !(line.kind && unloggedKinds.includes(line.kind)) &&
        !(isAnyoneIgnored && isOfOthers(line) && shouldIgnoreChatMessage(line, tree)),
    )
  }, [messages, conversation, connectionId, contacts, unloggedKinds, hasTree])
}
