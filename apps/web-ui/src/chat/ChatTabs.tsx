import { type ChatTabId, SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import type { KeyboardEvent } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { readingKey } from '../page/reading-key.ts'
import { useClientStore } from '../store/client-store.ts'
import { chatTabLabelFromTree } from '../store/walk-tree.ts'
import { TabStrip } from '../tabs/TabStrip.tsx'

/** The open conversations. A click on one also leads to the field below, the arrow keys stay on the tabs. */
export function ChatTabs({ onPick }: { onPick(): void }) {
  const t = useT()
  const tabs = useClientStore((state) => state.chatTabs)
  const active = useClientStore((state) => state.activeChatChannelId)
  const { activateChat, closeChat } = useClientStore.getState()

  async function handleKey(event: KeyboardEvent<HTMLElement>) {
    const { key, currentTarget } = event
    const step = { ArrowLeft: -1, ArrowRight: 1 }[readingKey(event)]
    const next = step && tabs[tabs.indexOf(active ?? '') + step]
    if (next) activateChat(next)
    else if (key === 'Delete' && active) closeChat(active)
    else return
    event.preventDefault()
    requestAnimationFrame(() => currentTarget.querySelector<HTMLElement>('[aria-selected=true]')?.focus())
  }

  return (
    <TabStrip
      className="chat-tabs"
      activeId={active}
      tabIds={tabs.length > 0 ? tabs.map(domId) : [domId()]}
      onKeyDown={handleKey}
    >
      {tabs.length === 0 && (
        <button type="button" id={domId()} role="tab" aria-selected>
          {t('chat.disconnected')}
        </button>
      )}
      {tabs.map((id) => (
        <ChatTab
          key={id}
          id={id}
          isActive={id === active}
          onOpen={() => {
            activateChat(id)
            onPick()
          }}
          onClose={() => closeChat(id)}
        />
      ))}
    </TabStrip>
  )
}

const domId = (id = 'none') => `chat-tab-${id}`

type ChatTabProps = { id: ChatTabId; isActive: boolean; onOpen(): void; onClose(): void }

function ChatTab({ id, isActive, onOpen, onClose }: ChatTabProps) {
  const t = useT()
  const isUnread = useClientStore((state) => state.unreadChatTabs.includes(id))
  const known = useClientStore((state) => state.chatTabLabels[id] ?? chatTabLabelFromTree(state.tree, id))
  const label = known ?? t(id === SERVER_CHAT_ID ? 'infoPanel.server' : 'common.unknown')
  return (
    <div className="chat-tab" role="presentation">
      <button
        type="button"
        id={domId(id)}
        role="tab"
        aria-selected={isActive}
        tabIndex={isActive ? 0 : -1}
        className={isUnread ? 'unread' : undefined}
        title={label}
        onClick={onOpen}
        onAuxClick={({ button }) => button === 1 && onClose()}
      >
        <span>{label}</span>
      </button>
      {id !== SERVER_CHAT_ID && (
        <button
          type="button"
          className="quiet"
          aria-label={t('context.chat.close')}
          tabIndex={-1}
          onClick={onClose}
        >
          ×
        </button>
      )}
    </div>
  )
}
