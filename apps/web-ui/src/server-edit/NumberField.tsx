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
  const [typed, setTyped] = useState<string>()
  return (
    <input
      type="number"
      min={min}
      step={hasFraction ? 'any' : 1}
      value={typed ?? value}
      onChange={({ target }) => {
        setTyped(target.value)
        // A lone "-" is reported as an empty text, but it is the beginning of a number.
        if (target.validity.badInput) return
        const number = Number(target.value)
        onChange((hasFraction ? number : Math.trunc(number)) || emptyMeans)
      }}
      onBlur={() => setTyped(undefined)}
    />
  )
}
