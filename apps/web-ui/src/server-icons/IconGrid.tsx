import { type KeyboardEvent, type ReactNode, useId } from 'react'
import { readingKey } from '../page/reading-key.ts'
import { RemoteIcon } from './RemoteIcon.tsx'

const ICON_SIZE = 32

/** Icons side by side. Arrow keys move the selection. */
export function IconGrid({
  label,
  iconIds,
  serverUniqueId,
  nameOf,
  note,
  selectedId,
  isDisabled,
  onSelect,
  onPick,
}: {
  label: string
  iconIds: number[]
  /** Of the server that keeps them. While it is not known, people see the ids. */
  serverUniqueId?: string
  nameOf(iconId: number): string
  /** Stands in place of icons while there are none. */
  note?: ReactNode
  selectedId: number
  isDisabled: boolean
  onSelect(iconId: number): void
  /** By a double click or Enter. */
  onPick?(iconId: number): void
}) {
  const id = useId()
  const isHere = iconIds.includes(selectedId)

  function press(event: KeyboardEvent<HTMLElement>) {
    if (event.key === 'Enter' && isHere) onPick?.(selectedId)
    const next = iconIds[indexForKey(event, iconIds.indexOf(selectedId), iconIds.length)]
    if (next === undefined) return
    event.preventDefault()
    onSelect(next)
    document.getElementById(`${id}-${next}`)?.scrollIntoView({ block: 'nearest' })
  }

  return (
    <div
      role="listbox"
      className="icon-grid"
      aria-label={label}
      aria-describedby={iconIds.length === 0 ? `${id}-note` : undefined}
      aria-disabled={isDisabled}
      aria-activedescendant={isHere ? `${id}-${selectedId}` : undefined}
      tabIndex={isDisabled ? -1 : 0}
      onKeyDown={isDisabled ? undefined : press}
    >
      {iconIds.length === 0 && (
        <p id={`${id}-note`} className="muted" aria-hidden="true">
          {note}
        </p>
      )}
      {iconIds.map((iconId) => (
        // biome-ignore lint/a11y/useKeyWithClickEvents: the list hears the keys.
        // biome-ignore lint/a11y/useFocusableInteractive: the list has the focus.
        <div
          key={iconId}
          id={`${id}-${iconId}`}
          role="option"
          aria-selected={iconId === selectedId}
          aria-label={nameOf(iconId)}
          title={nameOf(iconId)}
          onClick={() => isDisabled || onSelect(iconId)}
          onDoubleClick={() => isDisabled || onPick?.(iconId)}
        >
          {serverUniqueId === '' ? (
            iconId
          ) : (
            <RemoteIcon iconId={iconId} serverUniqueId={serverUniqueId} size={ICON_SIZE} />
          )}
        </div>
      ))}
    </div>
  )
}

/** Up and down lead to the next row, however many icons fit side by side. */
function indexForKey(event: KeyboardEvent<HTMLElement>, index: number, count: number): number {
  const key = readingKey(event)
  const cells = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="option"]')]
  const perRow = cells.filter(({ offsetTop }) => offsetTop === cells[0]!.offsetTop).length
  const steps: Record<string, number> = {
    ArrowLeft: -1,
    ArrowRight: 1,
    ArrowUp: -perRow,
    ArrowDown: perRow,
  }
  if (key === 'Home') return 0
  if (key === 'End') return count - 1
  const step = steps[key]
  if (step === undefined) return -1
  const next = index < 0 ? 0 : index + step
  return next >= 0 && next < count ? next : index
}
