import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { memo, type RefObject, useEffect, useRef, useState } from 'react'
import { ChatLine } from './ChatLine.tsx'
import type { ChatFormat } from './format.ts'
import { useReadingBack } from './reading-back.ts'
import { RELATIVE_FOR_MS } from './timestamps.ts'

type ChatPageProps = {
  lines: ChatMessage[]
  format: ChatFormat
  /** The time from which the age of its lines is counted. */
  now: number
  /** Else it waits until people scroll near it. */
  isDrawn: boolean
}

/** Some of the lines. A line that comes later changes nothing here. */
export const ChatPage = memo(function ChatPage({ lines, format, now, isDrawn }: ChatPageProps) {
  const page = useRef<HTMLDivElement>(null)
  const isReached = useReached(page, isDrawn)
  return (
    <div ref={page} className="chat-page">
      {(isDrawn || isReached) &&
        lines.map((line) => <ChatLine key={line.id} line={line} format={format} now={timeFor(line, now)} />)}
    </div>
  )
}, isSame)

/** Older lines only change their time with the day. */
export const timeFor = ({ timestamp }: ChatMessage, now: number): number =>
  now - timestamp < RELATIVE_FOR_MS ? now : new Date(now).setHours(23, 59, 59, 999)

function isSame({ lines, ...before }: ChatPageProps, { lines: linesNow, ...now }: ChatPageProps): boolean {
  return (
    lines.length === linesNow.length &&
    lines.every((line, index) => line === linesNow[index]) &&
    Object.entries(before).every(([name, value]) => value === now[name as keyof typeof now])
  )
}

/** Whether the page has ever been near the lines in view. */
function useReached(page: RefObject<HTMLDivElement | null>, isDrawn: boolean): boolean {
  const [isReached, setReached] = useState(isDrawn)
  const isReadingBack = useReadingBack((state) => state.isReadingBack)
  useEffect(() => {
    if (isReached || !isReadingBack) return
    const watcher = new IntersectionObserver(
      (seen) => setReached(seen.some(({ isIntersecting }) => isIntersecting)),
      { root: page.current!.closest('.chat-lines'), rootMargin: '200%' },
    )
    watcher.observe(page.current!)
    return () => watcher.disconnect()
  }, [page, isReached, isReadingBack])
  return isReached
}
