import type { KeyboardEvent, ReactNode } from 'react'
import { readingKey } from '../page/reading-key.ts'

/** Tabs side by side, or as categories one below the other. The arrow keys go from one to the next. */
export function TabList<Id extends string>({
  label,
  isVertical = false,
  panelId,
  tabs,
  shown,
  onShow,
}: {
  label?: string
  isVertical?: boolean
  panelId: string
  tabs: readonly { id: Id; title: ReactNode }[]
  shown: Id
  onShow(id: NoInfer<Id>): void
}) {
  function goOn(event: KeyboardEvent<HTMLElement>) {
    const key = readingKey(event)
    const [back, on] = isVertical ? ['ArrowUp', 'ArrowDown'] : ['ArrowLeft', 'ArrowRight']
    if (key !== back && key !== on) return
    const next = tabs.findIndex(({ id }) => id === shown) + (key === on ? 1 : -1)
    event.currentTarget.querySelectorAll<HTMLElement>('[role="tab"]')[next]?.focus()
  }

  return (
    <div
      className={isVertical ? 'categories' : 'tabs'}
      role="tablist"
      aria-orientation={isVertical ? 'vertical' : 'horizontal'}
      aria-label={label}
      onKeyDown={goOn}
    >
      {tabs.map(({ id, title }) => (
        <button
          key={id}
          type="button"
          role="tab"
          aria-selected={id === shown}
          aria-controls={panelId}
          tabIndex={id === shown ? 0 : -1}
          onFocus={() => onShow(id)}
          onClick={() => onShow(id)}
        >
          {title}
        </button>
      ))}
    </div>
  )
}
