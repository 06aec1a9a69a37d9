/*
 * Draws tabs as a vertical list. An arrow key only moves the focus, and the focus calls onShow, so
 * keys and mouse end in the same place. The Tab key reaches the shown tab alone.
 */
import type { KeyboardEvent } from 'react'

/** Tabs one below the other. The arrow keys go from one to the next. */
export function TabList<Id extends string>({
  label,
  panelId,
  tabs,
  shown,
  onShow,
}: {
  label: string
  panelId: string
  tabs: { id: Id; title: string }[]
  shown: Id
  onShow(id: Id): void
}) {
  function goOn({ key, currentTarget }: KeyboardEvent<HTMLElement>) {
    // Other keys find no step and are left to the browser.
    const step = { ArrowUp: -1, ArrowDown: 1 }[key]
    if (!step) return
    // This may be -1 or one past the end. No button is found then, and the focus stays: the list
    // does not wrap around.
    const next = tabs.findIndex(({ id }) => id === shown) + step
    currentTarget.querySelectorAll<HTMLElement>('[role="tab"]')[next]?.focus()
  }

  return (
    <div
      className="categories"
      role="tablist"
      aria-orientation="vertical"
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
