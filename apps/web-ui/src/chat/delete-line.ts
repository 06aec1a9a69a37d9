import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { ChatMessage } from '@brondal/shared/records/chat.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { findNode } from '../channel-tree/walk.ts'
import { t } from '../i18n/language.ts'
import { useClientStore } from '../store/client-store.ts'
import { promptOnActiveTab } from '../store/prompts.ts'

/** The server keeps the lines of channels. Our own notes among them are not there to be deleted. */
export function canDeleteLine({ channelId, system }: ChatMessage): boolean {
  return channelId.startsWith('ch-') && !system && useClientStore.getState().connectionState === 'connected'
}

/** Deletes a line for everybody, once people have confirmed it. */
export async function deleteLine(lineId: string): Promise<void> {
  const { chatMessages, tree, activeConnectionId } = useClientStore.getState()
  const line = chatMessages.find(({ id }) => id === lineId)
  if (!line || !canDeleteLine(line) || !window.confirm(t('chat.confirmDeleteMessage'))) return
  const { channelId, timestamp } = line
  const isLeft = () => useClientStore.getState().activeConnectionId !== activeConnectionId
  try {
    const channel = findNode(tree, channelId)
    const password = channel?.flags?.includes('password') ? await askPassword(channel.name) : ''
    if (password === null || isLeft()) return
    await brondalInvoke('chat.deleteMessage', { channelId, timestamp, password })
    const { activeChatChannelId, activateChat } = useClientStore.getState()
    if (!isLeft() && activeChatChannelId === channelId) await activateChat(channelId)
  } catch (error) {
    if (!isLeft()) useClientStore.getState().pushLocalEvent(errorText(error), 'error')
  }
}

const askPassword = (channel: string) =>
  promptOnActiveTab({
    title: t('chat.deletePasswordTitle'),
    label: t('chat.deletePasswordPrompt', { channel }),
    type: 'password',
  })
