import type { VideoBroadcastMode } from '@brondal/shared/video/records.ts'
import type { KeyboardEvent } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { readingKey } from '../page/reading-key.ts'
import { useClientStore } from '../store/client-store.ts'
import { TabStrip } from '../tabs/TabStrip.tsx'
import { useOwnBroadcasts } from '../video/own/broadcasts.ts'

type ServerTab = {
  id: string
  label: string
  isConnected: boolean
  isUnread: boolean
  /** What people there see of us, whichever tab is shown. */
  shared?: readonly VideoBroadcastMode[]
}

const SHARED_ICONS = { screen: 'client-share_screen', camera: 'client-video_muted' } as const

/** The open servers, as soon as there are two to choose from. */
export function ConnectionTabs() {
  const t = useT()
  const connections = useClientStore((state) => state.connections)
  const activeId = useClientStore((state) => state.activeConnectionId)
  const chats = useClientStore((state) => state.chatByConnection)
  const broadcasts = useOwnBroadcasts((state) => state.running)
  const { setActiveConnection, disconnect } = useClientStore.getState()
  return (
    <ServerTabs
      tabs={connections.map(({ id, label, address, state }) => ({
        id,
        label: label || address || t('connect.tabFallback'),
        isConnected: state === 'connected',
        isUnread: id !== activeId && Boolean(chats[id]?.unreadChatTabs.length),
        shared: broadcasts.filter(({ connectionId }) => connectionId === id).map(({ mode }) => mode),
      }))}
      activeId={activeId}
      onSelect={(id) => setActiveConnection(id).catch(() => {})}
      onClose={(id) => disconnect(id).catch(() => {})}
    />
  )
}

export function ServerTabs({
  tabs,
  activeId,
  onSelect,
  onClose,
}: {
  tabs: ServerTab[]
  activeId: string | null
  onSelect(id: string): void
  onClose?(id: string): void
}) {
  const t = useT()
  if (tabs.length < 2) return null
  return (
    <TabStrip
      className="server-tabs"
      activeId={activeId}
      tabIds={tabs.map(({ id }) => domId(id))}
      onKeyDown={goOn}
    >
      {tabs.map(({ id, label, isConnected, isUnread, shared = [] }) => (
        <div key={id} className="server-tab">
          <button
            type="button"
            id={domId(id)}
            role="tab"
            aria-selected={id === activeId}
            className={isUnread ? 'unread' : undefined}
            onClick={() => onSelect(id)}
            onMouseDown={(event) => event.button === 1 && event.preventDefault()}
            onAuxClick={({ button }) => button === 1 && onClose?.(id)}
          >
            <SpriteIcon id={isConnected ? 'client-server_green' : 'client-disconnect'} />
            <span>{label}</span>
            {shared.map((mode) => (
              <SpriteIcon key={mode} id={SHARED_ICONS[mode]} title={t(`screenShare.${mode}Label`)} />
            ))}
          </button>
          {onClose && (
            <button
              type="button"
              className="quiet"
              title={t('tabs.disconnectTitle')}
              aria-label={t('tabs.disconnectAria', { label })}
              onClick={() => onClose(id)}
            >
              ×
            </button>
          )}
        </div>
      ))}
    </TabStrip>
  )
}

const domId = (id: string) => `server-tab-${id}`

/** The arrow keys lead from tab to tab. Enter shows one. */
function goOn(event: KeyboardEvent<HTMLElement>) {
  const { target, currentTarget } = event
  const step = { ArrowLeft: -1, ArrowRight: 1 }[readingKey(event)]
  const tabs = [...currentTarget.querySelectorAll<HTMLElement>('[role="tab"]')]
  if (step) tabs[tabs.indexOf(target as HTMLElement) + step]?.focus()
}
