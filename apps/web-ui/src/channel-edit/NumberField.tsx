/*
 * Puts a label around a number input, so that a click on the text reaches it too.
 */
import { NumberInput } from '../dialogs/NumberInput.tsx'

export function NumberField({
  label,
  value,
  onChange,
}: {
  label: string
  value: number
  onChange(value: number): void
}) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the number input is one.
    <label className="field">
      {label}
      <NumberInput value={value} onChange={onChange} />
    </label>
  )
}
