import { PermissionNumberField } from '../../permissions/editor/PermissionNumberField.tsx'

/** A power that may have no value. What was typed counts when the field is left, and null removes the value. */
export function PermissionValueInput({
  label,
  value,
  disabled,
  onApply,
}: {
  label: string
  value: number | undefined
  disabled: boolean
  onApply(value: number | null): void
}) {
  return (
    <PermissionNumberField
      label={label}
      value={value}
      // Disabled, it would lose the keyboard.
      isHeld={disabled}
      onCommit={(number) => number !== value && onApply(number ?? null)}
    />
  )
}
