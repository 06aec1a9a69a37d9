import { useState } from 'react'
import type { NumberRules } from './fields.ts'

/** What was typed stays as it is until the field is left, so that people can empty it and begin anew. */
export function NumberField({
  value,
  min,
  emptyMeans = 0,
  hasFraction = false,
  onChange,
}: NumberRules & { value: number; onChange(value: number): void }) {
  const [typed, setTyped] = useState<{ text: string; before: number }>()
  return (
    <input
      type="number"
      min={min}
      step={hasFraction ? 'any' : 1}
      value={typed?.text ?? value}
      onChange={({ target }) => {
        const before = typed?.before ?? value
        setTyped({ text: target.value, before })
        // "-" and "1e" are reported as empty texts. They are no numbers yet.
        if (target.validity.badInput) return onChange(before)
        const number = Number(target.value)
        onChange((hasFraction ? number : Math.trunc(number)) || emptyMeans)
      }}
      onBlur={() => setTyped(undefined)}
    />
  )
}
