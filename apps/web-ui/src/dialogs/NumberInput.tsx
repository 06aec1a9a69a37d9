import { type ComponentProps, useState } from 'react'
import './number-input.css'

type Bounds = {
  min?: number
  max?: number
  /** What 0 stands for. */
  usual?: number
  hasFraction?: boolean
}

/** The number that a typed text stands for, within the bounds. An empty text counts as 0. */
export function numberFromText(
  text: string,
  { min = 0, max = Number.POSITIVE_INFINITY, usual = 0, hasFraction = false }: Bounds = {},
) {
  const number = Number(text) || usual
  if (!Number.isFinite(Number(text))) return undefined
  return Math.min(max, Math.max(min, hasFraction ? number : Math.floor(number)))
}

/**
 * The field for numbers, whole ones from 0 on unless told otherwise. Each change reports a number within the bounds; what
 * was typed stays as it is until the field is left, so that "12" can be typed where 5 is the least. What makes no number
 * changes nothing, and its form isn't sent.
 */
export function NumberInput({
  value,
  min = 0,
  max,
  usual,
  hasFraction,
  keepsEmptied = false,
  onChange,
  ...input
}: Omit<ComponentProps<'input'>, 'type' | 'value' | 'min' | 'max' | 'onChange' | 'onBlur'> &
  Bounds & {
    value: number
    /** An emptied field means the number that stood there, and not 0. */
    keepsEmptied?: boolean
    onChange(value: number): void
  }) {
  const [typed, setTyped] = useState<{ text: string; before: number }>()
  return (
    <input
      {...input}
      type="number"
      min={Number.isFinite(min) ? min : undefined}
      max={max}
      step={hasFraction ? 'any' : 1}
      value={typed?.text ?? value}
      onChange={({ target }) => {
        const before = typed?.before ?? value
        setTyped({ text: target.value, before })
        // "1e" is reported as an empty text, after the 1.
        const number =
          target.validity.badInput || (keepsEmptied && target.value === '')
            ? before
            : numberFromText(target.value, { min, max, usual, hasFraction })
        if (number !== undefined) onChange(number)
      }}
      // The button that sends a form takes the focus first: what the form has to refuse must still be there.
      onBlur={({ target }) => isRefused(target) || setTyped(undefined)}
    />
  )
}

const isRefused = ({ form, validity }: HTMLInputElement) =>
  form !== null && !form.noValidate && validity.badInput
