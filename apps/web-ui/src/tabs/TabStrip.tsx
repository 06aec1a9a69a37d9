import { type KeyboardEventHandler, type ReactNode, useEffect, useRef } from 'react'

/**
 * A row of tabs that may be longer than its place: the active one is in view, the wheel leads to the others. Beside the
 * tabs it has buttons that close them. A tab list may hold no buttons, so it lies apart and names the tabs by their ids.
 */
export function TabStrip({
  className,
  activeId,
  tabIds,
  onKeyDown,
  children,
}: {
  className: string
  activeId: string | null
  tabIds: string[]
  onKeyDown: KeyboardEventHandler<HTMLElement>
  children: ReactNode
}) {
  const strip = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const active = activeId !== null && strip.current?.querySelector('[aria-selected="true"]')
    if (active) active.parentElement!.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [activeId])
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the tabs inside are what people use.
    <div
      ref={strip}
      className={`tabs ${className}`}
      onKeyDown={onKeyDown}
      onWheel={({ currentTarget, deltaX, deltaY }) => {
        if (deltaX === 0) currentTarget.scrollLeft += deltaY
      }}
    >
      {children}
      <span role="tablist" aria-owns={tabIds.join(' ')} />
    </div>
  )
}
