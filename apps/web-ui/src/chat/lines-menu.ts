import { SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { showChatContextMenu } from '../menus/small-menus.ts'
import { readSetting, writeSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { copyText } from '../text-input/copy-text.ts'
import { canDeleteLine, deleteLine } from './delete-line.ts'

type LinesMenu = {
  at: [number, number]
  /** The line under the pointer. */
  line: ChatMessage | undefined
  hasLines: boolean
  selectAll(): void
}

export async function showLinesMenu({ at, line, hasLines, selectAll }: LinesMenu): Promise<void> {
  const { connectionState, activeChatChannelId, chatTabs, clearChat, closeChat, closeAllChats } =
    useClientStore.getState()
  const isConnected = connectionState === 'connected'
  const selected = String(getSelection())
  const display = readSetting('brd2.chat.display')
  const change = (changed: Partial<typeof display>) =>
    writeSetting('brd2.chat.display', { ...display, ...changed })

  const chosen = await showChatContextMenu(...at, {
    hasSelection: selected.trim() !== '',
    canDeleteMessage: line !== undefined && canDeleteLine(line),
    ...display,
    canClear: hasLines,
    canClose: isConnected && activeChatChannelId !== null && activeChatChannelId !== SERVER_CHAT_ID,
    canCloseAll: isConnected && chatTabs.some((id) => id !== SERVER_CHAT_ID),
  })
  if (chosen === 'chat.copy') (await copyText(selected)) || document.execCommand('copy')
  if (chosen === 'chat.selectAll') selectAll()
  if (chosen === 'chat.deleteMessage') await deleteLine(line!.id)
  if (chosen === 'chat.toggle.emoticons') change({ showEmoticons: !display.showEmoticons })
  if (chosen === 'chat.toggle.lineMarkers') change({ showLineMarkers: !display.showLineMarkers })
  if (chosen === 'chat.clear') await clearChat(activeChatChannelId ?? undefined)
  if (chosen === 'chat.close') closeChat(activeChatChannelId!)
  if (chosen === 'chat.closeAll') closeAllChats()
}
