import { parseClientChatRef } from '@brondal/shared/chat/client-link.ts'
import type { ChatMessage } from '@brondal/shared/records/chat.ts'
import {
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useDeferredValue,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { useSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { menuPoint } from './ChatClientName.tsx'
import { ChatLine } from './ChatLine.tsx'
import { openChatClientMenu } from './client-links.ts'
import { isSameConversation } from './conversation.ts'
import { useChatFormat } from './format.ts'
import { selectLines, showLinesMenu } from './lines-menu.ts'
import { RELATIVE_FOR_MS } from './timestamps.ts'

const TIMES_RENEWED_MS = 30_000
/** Also in chat.css. */
const LINES_A_PAGE = 100

/** The lines of the conversation that is open. The newest stays in view until people scroll up. */
export function ChatLines() {
  const t = useT()
  const messages = useClientStore((state) => state.chatMessages)
  const conversation = useClientStore((state) => state.activeChatChannelId)
  const connectionId = useClientStore((state) => state.activeConnectionId)
  const { showEmoticons, showLineMarkers } = useSetting('brd2.chat.display')
  const format = useChatFormat()
  const now = useNow(format.relativeTimes)
  const scroller = useRef<HTMLDivElement>(null)

  // Right after a change of conversation, the store still has the lines of the one before.
  const lines = useMemo(
    () =>
      messages.filter(
        (line) =>
          (!conversation || isSameConversation(line.channelId, conversation)) &&
          (!line.connectionId || !connectionId || line.connectionId === connectionId),
      ),
    [messages, conversation, connectionId],
  )

  const pages = Array.from({ length: Math.ceil(lines.length / LINES_A_PAGE) }, (_, page) =>
    lines.slice(page * LINES_A_PAGE, (page + 1) * LINES_A_PAGE),
  )
  // Older lines only change their time with the day.
  const today = new Date(now).setHours(23, 59, 59, 999)
  const last = lines.at(-1)
  const ownLine = last?.own && last.id
  useEffect(() => {
    // The list is turned around, so its end is at 0.
    if (ownLine) scroller.current!.scrollTop = 0
  }, [ownLine])

  function openClientLink(event: MouseEvent | KeyboardEvent): boolean {
    const link = (event.target as Element).closest<HTMLElement>('[data-client-href]')
    if (!link) return false
    event.preventDefault()
    const client = parseClientChatRef(link.dataset.clientHref!)
    const { clientX = 0, clientY = 0 } = event as Partial<MouseEvent>
    if (client) openChatClientMenu(client, ...menuPoint({ clientX, clientY, currentTarget: link }))
    return true
  }

  function showMenu(event: MouseEvent<HTMLElement>) {
    if (openClientLink(event)) return
    event.preventDefault()
    const row = (event.target as Element).closest<HTMLElement>('[data-chat-message-id]')
    const line = lines.find(({ id }) => id === row?.dataset.chatMessageId)
    showLinesMenu({
      at: menuPoint(event),
      list: event.currentTarget,
      line,
      hasLines: lines.length > 0,
    })
  }

  function handleKey(event: KeyboardEvent<HTMLElement>) {
    const { key, target, currentTarget } = event
    if (key === 'a' && (event.ctrlKey || event.metaKey)) {
      event.preventDefault()
      selectLines(currentTarget)
    } else if (key === 'Enter') openClientLink(event)
    else if ((key === 'ArrowUp' || key === 'ArrowDown') && target instanceof HTMLButtonElement) {
      const names = [...currentTarget.querySelectorAll<HTMLElement>('button.chat-client-link')]
      event.preventDefault()
      names[names.indexOf(target) + (key === 'ArrowUp' ? -1 : 1)]?.focus()
    }
  }

  return (
    // Each conversation begins at its end.
    <div key={`${connectionId} ${conversation}`} ref={scroller} className="chat-lines">
      <div
        className="selectable"
        role="log"
        aria-label={t('settings.nav.chat')}
        data-striped={showLineMarkers || undefined}
        data-plain-emoji={!format.coloredEmoji || undefined}
        onClick={openClientLink}
        onContextMenu={showMenu}
        onKeyDown={handleKey}
      >
        {pages.map((page, index) => (
          <ChatPage key={page[0]!.id} lines={page} isNew={index >= pages.length - 2}>
            {(line) => (
              <ChatLine
                key={line.id}
                line={line}
                format={format}
                showEmoticons={showEmoticons}
                now={now - line.timestamp < RELATIVE_FOR_MS ? now : today}
                isLast={line === last}
              />
            )}
          </ChatPage>
        ))}
      </div>
    </div>
  )
}

type ChatPageProps = { lines: ChatMessage[]; isNew: boolean; children(line: ChatMessage): ReactNode }

/** Some of the lines. Far above the end they may follow a moment later: a long history then opens at once. */
function ChatPage({ lines, isNew, children }: ChatPageProps) {
  const isDrawn = useDeferredValue(true, isNew)
  return <div className="chat-page">{isDrawn && lines.map(children)}</div>
}

/** The time as it was up to half a minute ago, while anything is counted from it. */
function useNow(isCounted: boolean): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    if (!isCounted) return
    const tick = setInterval(() => setNow(Date.now()), TIMES_RENEWED_MS)
    return () => clearInterval(tick)
  }, [isCounted])
  return now
}
