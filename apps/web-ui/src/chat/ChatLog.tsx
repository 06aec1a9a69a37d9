import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { latinKey } from '@brondal/shared/hotkeys/latin-key.ts'
import { type CSSProperties, type KeyboardEvent, type MouseEvent, useEffect, useState } from 'react'
import { flushSync } from 'react-dom'
import { useT } from '../i18n/I18nProvider.tsx'
import { menuPoint } from '../menus/menu-point.ts'
import { useSetting } from '../settings/settings.ts'
import { ChatPage, timeFor } from './ChatPage.tsx'
import { openClientLink } from './client-links.ts'
import { useChatFormat } from './format.ts'
import { LINES_A_PAGE } from './lines.ts'
import { showLinesMenu } from './lines-menu.ts'
import { mostTimeSigns } from './timestamps.ts'

const TIMES_RENEWED_MS = 30_000

/** Lines with their menu. For the Tab key they are one stop, from which the arrow keys lead from name to name. */
export function ChatLog({ lines }: { lines: ChatMessage[] }) {
  const t = useT()
  const { showLineMarkers } = useSetting('brd2.chat.display')
  const format = useChatFormat()
  const now = useNow(format.relativeTimes)
  const [isWhole, setWhole] = useState(false)

  const timeSigns = mostTimeSigns(lines[0]?.timestamp ?? now, format.relativeTimes, now)

  const pages = Array.from({ length: Math.ceil(lines.length / LINES_A_PAGE) }, (_, page) =>
    lines.slice(page * LINES_A_PAGE, (page + 1) * LINES_A_PAGE),
  )

  function selectAll(list: HTMLElement) {
    flushSync(() => setWhole(true))
    list.focus({ preventScroll: true })
    getSelection()?.selectAllChildren(list)
  }

  function showMenu(event: MouseEvent<HTMLElement>) {
    if (openClientLink(event)) return
    event.preventDefault()
    const { target, currentTarget } = event
    const row = (target as Element).closest<HTMLElement>('[data-chat-message-id]')
    showLinesMenu({
      at: menuPoint(event),
      line: lines.find(({ id }) => id === row?.dataset.chatMessageId),
      hasLines: lines.length > 0,
      selectAll: () => selectAll(currentTarget),
    })
  }

  function handleKey(event: KeyboardEvent<HTMLElement>) {
    const { key, target, currentTarget } = event
    if (latinKey(event) === 'a' && (event.ctrlKey || event.metaKey)) {
      event.preventDefault()
      selectAll(currentTarget)
    } else if (key === 'Enter') openClientLink(event)
    else if (key === 'ArrowUp' || key === 'ArrowDown') {
      const names = [...currentTarget.querySelectorAll<HTMLElement>('button.chat-client-link')]
      const from = target === currentTarget ? names.length : names.indexOf(target as HTMLElement)
      const next = from >= 0 && names[from + (key === 'ArrowUp' ? -1 : 1)]
      if (!next) return
      event.preventDefault()
      next.focus()
    }
  }

  return (
    <div
      className="selectable"
      role="log"
      aria-label={t('settings.nav.chat')}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it has a menu, and names to go to.
      tabIndex={0}
      style={{ '--chat-time-signs': timeSigns } as CSSProperties}
      data-striped={showLineMarkers || undefined}
      data-plain-emoji={!format.coloredEmoji || undefined}
      onClick={openClientLink}
      onContextMenu={showMenu}
      onKeyDown={handleKey}
    >
      {pages.map((page, index) => (
        <ChatPage
          key={page[0]!.id}
          lines={page}
          format={format}
          now={timeFor(page.at(-1)!, now)}
          isDrawn={isWhole || index >= pages.length - 2}
        />
      ))}
    </div>
  )
}

/** The time as it was up to half a minute ago. While nothing is counted from it, only its day is right. */
function useNow(isCounted: boolean): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    const isDue = (then: number) => isCounted || new Date(then).toDateString() !== new Date().toDateString()
    const tick = setInterval(() => setNow((then) => (isDue(then) ? Date.now() : then)), TIMES_RENEWED_MS)
    return () => clearInterval(tick)
  }, [isCounted])
  return now
}
