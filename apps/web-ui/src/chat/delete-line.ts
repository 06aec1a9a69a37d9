import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { t } from '../i18n/language.ts'
import { useClientStore } from '../store/client-store.ts'
import { findNode } from '../store/walk-tree.ts'
import { confirmOnActiveTab, promptOnActiveTab } from '../text-input/tab-prompt.ts'

/** The server keeps the lines of channels. Our own notes among them, and what it has not got yet, are not there. */
export function canDeleteLine({ channelId, system, isUnsent }: ChatMessage): boolean {
  const isKept = channelId.startsWith('ch-') && !system && !isUnsent
  return isKept && useClientStore.getState().connectionState === 'connected'
}

/** Deletes a line for everybody, once people have confirmed it. */
export async function deleteLine(lineId: string): Promise<void> {
  const { chatMessages, tree, shownTab } = useClientStore.getState()
  const { ask } = shownTab()
  const line = chatMessages.find(({ id }) => id === lineId)
  if (!line || !canDeleteLine(line)) return
  const act = t('common.delete')
  if (!(await confirmOnActiveTab({ question: t('chat.confirmDeleteMessage'), act }))) return
  const { channelId, timestamp } = line
  try {
    const channel = findNode(tree, channelId)
    const password = channel?.flags?.includes('password') ? await askPassword(channel.name) : ''
    if (password === null) return
    await ask('chat.deleteMessage', { channelId, timestamp, password })
  } catch (error) {
    useClientStore.getState().pushLocalEvent(errorText(error), 'error')
  }
}

const askPassword = (channel: string) =>
  promptOnActiveTab({
    title: t('chat.deletePasswordTitle'),
    label: t('chat.deletePasswordPrompt', { channel }),
    type: 'password',
  })
