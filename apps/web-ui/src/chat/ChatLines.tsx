import { useEffect, useRef } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import { ChatLog } from './ChatLog.tsx'
import { useOpenLines } from './open-lines.ts'
import { useReadMark } from './read-mark.ts'
import { readBack, restWhileTyping } from './reading-back.ts'

/** So far people may have scrolled up, and still have the newest line in view. */
const AT_END_PX = 10

/** The conversation that is open. Each one begins at its end. */
export function ChatLines() {
  const conversation = useClientStore((state) => state.activeChatChannelId)
  const connectionId = useClientStore((state) => state.activeConnectionId)
  useEffect(restWhileTyping, [])
  return <ScrolledLines key={`${connectionId} ${conversation}`} />
}

/** The newest line stays in view until people scroll up. */
function ScrolledLines() {
  const t = useT()
  const lines = useOpenLines()
  const isMarked = useReadMark()
  const isAtEnd = useClientStore((state) => state.isChatAtEnd)
  const { setChatAtEnd } = useClientStore.getState()
  const scroller = useRef<HTMLDivElement>(null)
  // The list is turned around, so its end is at 0.
  const scrollToEnd = () => scroller.current!.scrollTo({ top: 0 })

  useEffect(() => setChatAtEnd(true), [])
  const last = lines.at(-1)
  const ownLine = last?.own && last.id
  useEffect(() => {
    if (ownLine) scrollToEnd()
  }, [ownLine])

  return (
    <div className="chat-scroller">
      <div
        ref={scroller}
        className="chat-lines"
        data-at-end={isAtEnd || undefined}
        onWheelCapture={readBack}
        onPointerDownCapture={readBack}
        onKeyDownCapture={readBack}
        onScroll={({ currentTarget }) => setChatAtEnd(currentTarget.scrollTop > -AT_END_PX)}
      >
        <ChatLog lines={lines} />
      </div>
      {isMarked && !isAtEnd && (
        <button type="button" className="chat-newest" onClick={scrollToEnd}>
          {t('chat.newMessages')} ↓
        </button>
      )}
    </div>
  )
}
