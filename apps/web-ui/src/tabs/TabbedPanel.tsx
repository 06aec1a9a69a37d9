import { type KeyboardEvent, type ReactNode, useId } from 'react'

/** Several views in one place, with their tabs above it. The arrow keys go from one to the next. */
export function TabbedPanel<Id extends string>({
  tabs,
  shown,
  onShow,
  children,
}: {
  tabs: readonly { id: Id; title: string }[]
  shown: Id
  onShow(id: Id): void
  children: ReactNode
}) {
  const panelId = useId()

  function goOn({ key, currentTarget }: KeyboardEvent<HTMLElement>) {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[key]
    if (!step) return
    const next = tabs.findIndex(({ id }) => id === shown) + step
    currentTarget.querySelectorAll<HTMLElement>('[role="tab"]')[next]?.focus()
  }

  return (
    <>
      <div className="tabs" role="tablist" onKeyDown={goOn}>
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
      <div id={panelId} role="tabpanel">
        {children}
      </div>
    </>
  )
}
