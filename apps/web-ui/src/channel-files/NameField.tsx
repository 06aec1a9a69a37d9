import { type KeyboardEvent, type SyntheticEvent, useLayoutEffect, useRef } from 'react'
import { useReturnedFocus } from '../dialogs/returned-focus.ts'
import { withoutSlashes } from './changes.ts'

const keepFromEntry = (event: SyntheticEvent) => event.stopPropagation()

/** Where people type the name of a file or folder. No slash gets into it. */
export function NameField({
  label,
  name,
  selected = name.length,
  isBusy,
  onChange,
  onEnter,
  onLeave,
  onCancel,
}: {
  label: string
  name: string
  /** How much of it is selected at first. */
  selected?: number
  isBusy: boolean
  onChange(name: string): void
  onEnter(): void
  onLeave?(): void
  onCancel(): void
}) {
  const field = useRef<HTMLInputElement>(null)
  const first = useRef(selected)
  useReturnedFocus(field)
  useLayoutEffect(() => {
    field.current!.focus()
    field.current!.setSelectionRange(0, first.current)
  }, [])

  function press(event: KeyboardEvent) {
    event.stopPropagation()
    if (event.nativeEvent.isComposing) return
    if (event.key === 'Enter') onEnter()
    if (event.key === 'Escape') onCancel()
  }

  return (
    <input
      ref={field}
      className="name-field"
      aria-label={label}
      placeholder={label}
      value={name}
      // Disabled, it would lose the focus.
      readOnly={isBusy}
      spellCheck={false}
      autoComplete="off"
      onChange={({ target }) => onChange(withoutSlashes(target.value))}
      onKeyDown={press}
      onBlur={onLeave}
      onClick={keepFromEntry}
      onDoubleClick={keepFromEntry}
      onContextMenu={keepFromEntry}
    />
  )
}
