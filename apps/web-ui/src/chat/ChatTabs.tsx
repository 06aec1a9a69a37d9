import { type ChatTabId, SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import { type KeyboardEvent, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { readingKey } from '../page/reading-key.ts'
import { useClientStore } from '../store/client-store.ts'
import { chatTabLabelFromTree } from '../store/walk-tree.ts'
import { TabStrip } from '../tabs/TabStrip.tsx'
import { MOST_OPEN_CHATS } from './open-chats.ts'

/** The open conversations. A click on one also leads to the field below, the arrow keys stay on the tabs. */
export function ChatTabs({ onPick }: { onPick(): void }) {
  const t = useT()
  const tabs = useClientStore((state) => state.chatTabs)
  const active = useClientStore((state) => state.activeChatChannelId)
  const unread = useClientStore((state) => state.unreadChatTabs)
  const [isAimedAt, setAimedAt] = useState(false)
  // The strip looks for the active one whenever it is drawn: a longer name may have pushed that out of view.
  useClientStore((state) => state.chatTabLabels)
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
      onAim={setAimedAt}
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
          isAimedAt={isAimedAt}
          unreadPlace={unread.indexOf(id)}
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

type ChatTabProps = {
  id: ChatTabId
  isActive: boolean
  /** Whether people point at this one or at one beside it. */
  isAimedAt: boolean
  /** Among the unread ones, which may lie one above the other. Below 0 for all others. */
  unreadPlace: number
  onOpen(): void
  onClose(): void
}

function ChatTab({ id, isActive, isAimedAt, unreadPlace, onOpen, onClose }: ChatTabProps) {
  const t = useT()
  const known = useClientStore((state) => state.chatTabLabels[id] ?? chatTabLabelFromTree(state.tree, id))
  const label = known ?? t(id === SERVER_CHAT_ID ? 'infoPanel.server' : 'common.unknown')
  const [labelOfWidth, setLabelOfWidth] = useState(label)
  if (!isAimedAt && labelOfWidth !== label) setLabelOfWidth(label)
  const isUnread = unreadPlace >= 0
  // Whoever writes next covers nobody whom people may be about to click on.
  const zIndex = isUnread ? MOST_OPEN_CHATS - unreadPlace : undefined
  return (
    <div className={`chat-tab ${isUnread ? 'waits' : ''}`} role="presentation" style={{ zIndex }}>
      <button
        type="button"
        id={domId(id)}
        role="tab"
        aria-selected={isActive}
        tabIndex={isActive ? 0 : -1}
        className={isUnread ? 'unread' : undefined}
        title={label}
        data-label-of-width={labelOfWidth}
        // The next unread one may be under the pointer by then: a double click counts once.
        onClick={({ detail }) => detail <= 1 && onOpen()}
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
          // A double click closes no other one that people have yet to read.
          onClick={({ detail }) => (detail !== 2 || !isUnread) && onClose()}
        >
          ×
        </button>
      )}
    </div>
  )
}
