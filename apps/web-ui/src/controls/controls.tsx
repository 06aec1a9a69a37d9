import { type ReactNode, useId } from 'react'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import './controls.css'
import { type SettingKey, type SettingValue, useSetting, writeSetting } from '../settings/settings.ts'
import { useDragged } from './dragged.ts'

/** A part of a page: its title, and a frame with its rows. `error` says what failed of it. */
export function SettingsGroup({
  title,
  description,
  error,
  children,
}: {
  title?: string
  description?: string
  error?: ReactNode
  children: ReactNode
}) {
  const id = useId()
  return (
    <section className="settings-group" aria-labelledby={title && id}>
      {title && <h2 id={id}>{title}</h2>}
      {description && <p className="muted">{description}</p>}
      <div className="rows">{children}</div>
      <ErrorMessage>{error}</ErrorMessage>
    </section>
  )
}

type RowTexts = { label: string; hint?: string }
type ControlNames = { id: string; 'aria-labelledby': string; 'aria-describedby'?: string }

/**
 * What a setting is about on the left, what changes it on the right. A field gets its name from the row:
 * `{(names) => <input {...names} />}`. Buttons, and whatever else bears its own name, are mere children.
 */
export function SettingsRow({
  label,
  hint,
  children,
}: RowTexts & { children: ReactNode | ((names: ControlNames) => ReactNode) }) {
  const id = useId()
  const names = { id, 'aria-labelledby': `${id}-label`, 'aria-describedby': hint && `${id}-hint` }
  return (
    <div className="settings-row">
      <label htmlFor={id}>
        <span id={names['aria-labelledby']}>{label}</span>
        {hint && (
          <small id={names['aria-describedby']} className="muted">
            {hint}
          </small>
        )}
      </label>
      <div className="control">{typeof children === 'function' ? children(names) : children}</div>
    </div>
  )
}

type ControlProps<Value> = RowTexts & {
  value: Value
  disabled?: boolean
  onChange(value: Value): void
}

export function SwitchRow({ label, hint, value, disabled, onChange }: ControlProps<boolean>) {
  return (
    <SettingsRow label={label} hint={hint}>
      {(names) => (
        <input
          {...names}
          type="checkbox"
          checked={value}
          disabled={disabled}
          onChange={({ target }) => onChange(target.checked)}
        />
      )}
    </SettingsRow>
  )
}

export function ChoiceRow<Value extends string>({
  label,
  hint,
  value,
  options,
  disabled,
  onChange,
}: ControlProps<Value> & { options: readonly (readonly [value: Value, name: string])[] }) {
  return (
    <SettingsRow label={label} hint={hint}>
      {(names) => (
        <select
          {...names}
          value={value}
          disabled={disabled}
          onChange={({ target }) => onChange(target.value as Value)}
        >
          {options.map(([id, name]) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </select>
      )}
    </SettingsRow>
  )
}

type Range = {
  min: number
  max: number
  step?: number
  /** Stands behind the value, and may depend on it. */
  unit?: string | ((value: number) => string)
}

/** `label` may hold "{value}". `onChange` gets the newest value at most every 50 ms, and always the last one. */
function RangeRow({ label, hint, value, unit, disabled, onChange, ...range }: ControlProps<number> & Range) {
  const [shown, dragTo] = useDragged(value, onChange)
  return (
    <SettingsRow label={label.replace('{value}', String(shown))} hint={hint}>
      {(names) => (
        <>
          <input
            {...names}
            {...range}
            type="range"
            value={shown}
            disabled={disabled}
            onChange={({ target }) => dragTo(target.valueAsNumber)}
          />
          <output htmlFor={names.id}>
            {shown}
            {typeof unit === 'function' ? unit(shown) : unit}
          </output>
        </>
      )}
    </SettingsRow>
  )
}

/** As `RangeRow`, a colour field reports each step, and hands on the newest. `children` show what it colours. */
export function ColorRow({
  label,
  hint,
  value,
  disabled,
  onChange,
  children,
}: ControlProps<string> & { children?: ReactNode }) {
  const [shown, dragTo] = useDragged(value, onChange)
  return (
    <SettingsRow label={label} hint={hint}>
      {(names) => (
        <>
          {children}
          <input
            {...names}
            type="color"
            value={shown}
            disabled={disabled}
            onChange={({ target }) => dragTo(target.value)}
          />
        </>
      )}
    </SettingsRow>
  )
}

/** The settings whose values are of this type. */
type KeysOf<Value> = {
  [Key in SettingKey]: SettingValue<Key> extends Value
    ? Value extends SettingValue<Key>
      ? Key
      : never
    : never
}[SettingKey]

type Persistent<Value> = RowTexts & {
  setting: KeysOf<Value>
  disabled?: boolean
  /** After the new value has been stored. */
  onChange?(value: Value): void
}

/** A switch for something that the pages remember. */
export function PersistentCheckbox({ setting, onChange, ...row }: Persistent<boolean>) {
  return <SwitchRow {...row} {...usePersistent(setting, onChange)} />
}

/** A slider for a number that the pages remember. */
export function PersistentRange({ setting, onChange, ...row }: Persistent<number> & Range) {
  return <RangeRow {...row} {...usePersistent(setting, onChange)} />
}

/** Value and `onChange` of any row, for something that the pages remember: `<ChoiceRow {...usePersistent(key)} … />`. */
export function usePersistent<Key extends SettingKey>(
  setting: Key,
  onChange?: (value: SettingValue<Key>) => void,
) {
  return {
    value: useSetting(setting),
    onChange(value: SettingValue<Key>) {
      writeSetting(setting, value)
      onChange?.(value)
    },
  }
}
