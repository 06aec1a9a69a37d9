import { type KeyboardEventHandler, type ReactNode, useEffect, useRef } from 'react'

/**
 * A row of tabs that may be longer than its place: the active one is in view, the wheel leads to the others. Beside the
 * tabs it has buttons that close them. A tab list may hold no buttons, so it lies apart and names the tabs by their ids.
 */
export function TabStrip({
  className,
  activeId,
  tabIds,
  onAim,
  onKeyDown,
  children,
}: {
  className: string
  activeId: string | null
  tabIds: string[]
  /** Whether people point at one of them. */
  onAim?(isAimedAt: boolean): void
  onKeyDown: KeyboardEventHandler<HTMLElement>
  children: ReactNode
}) {
  const strip = useRef<HTMLDivElement>(null)
  const leftId = useRef<string | null>(null)
  const aimedFromId = useRef<string | null>(null)
  // Also when another tab comes. Whoever looks for another is left alone, and so is whoever points at one: a click would
  // land on its neighbour.
  useEffect(() => {
    if ([leftId.current, aimedFromId.current].includes(activeId)) return
    leftId.current = aimedFromId.current = null
    const active = strip.current?.querySelector('[aria-selected="true"]')
    active?.parentElement?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  })
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the tabs inside are what people use.
    <div
      ref={strip}
      className={`tabs ${className}`}
      onKeyDown={onKeyDown}
      onPointerMove={() => {
        aimedFromId.current = activeId
        onAim?.(true)
      }}
      onPointerLeave={() => {
        aimedFromId.current = null
        onAim?.(false)
      }}
      onPointerCancel={() => {
        // A finger goes on to push the tabs.
        leftId.current = activeId
      }}
      onWheel={({ currentTarget, deltaX, deltaY }) => {
        leftId.current = activeId
        if (deltaX === 0) currentTarget.scrollLeft += deltaY
      }}
    >
      {children}
      <span role="tablist" aria-owns={tabIds.join(' ')} />
    </div>
  )
}
