import { type KeyboardEvent, useState } from 'react'
import { flushSync } from 'react-dom'

/** What servers can hold. Icon ids need the upper half. */
const LEAST = -(2 ** 31)
const MOST = 2 ** 32 - 1

/**
 * Tells a typed number when the field is left, and undefined when it was emptied. What is no number, such as a lone
 * "-", changes nothing.
 */
export function PermissionNumberField({
  label,
  value,
  isHeld,
  onCommit,
}: {
  label: string
  value: number | undefined
  /** Nothing can be typed for a moment. The field keeps the keyboard. */
  isHeld: boolean
  onCommit(value: number | undefined): void
}) {
  /** Another value in the field takes the place of what was typed over the one before. */
  const [typed, setTyped] = useState<{ text: string; over: number | undefined }>()
  const text = typed?.over === value ? typed?.text : undefined

  function commit() {
    setTyped(undefined)
    if (text === undefined) return
    const number = Math.trunc(Number(text))
    if (!text.trim()) onCommit(undefined)
    else if (number >= LEAST && number <= MOST) onCommit(number)
  }

  function forget({ key }: KeyboardEvent) {
    // Before the field is left, which would commit what was typed.
    if (key === 'Escape') flushSync(() => setTyped(undefined))
  }

  return (
    <input
      // A field of the type "number" turns with the mouse wheel, and calls a lone "-" empty.
      inputMode="numeric"
      aria-label={label}
      placeholder="—"
      autoComplete="off"
      value={text ?? value ?? ''}
      readOnly={isHeld}
      onChange={({ target }) => setTyped({ text: target.value, over: value })}
      onBlur={commit}
      onKeyDown={forget}
    />
  )
}
