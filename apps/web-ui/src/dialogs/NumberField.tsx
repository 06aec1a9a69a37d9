import type { ComponentProps } from 'react'
import { NumberInput } from './NumberInput.tsx'

/** A number field with its label above. */
export function NumberField({ label, ...input }: { label: string } & ComponentProps<typeof NumberInput>) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the number input is one.
    <label className="field">
      {label}
      <NumberInput {...input} />
    </label>
  )
}
