/*
 * Draws the input that fits the kind of a field and reports each change to the dialog, keeping no
 * state of its own. The value shown comes from `draft`. From `saved` come only things that must
 * not change while people type: the hint of the password field and the group that is offered even
 * if it is not listed. `onChange` passes on the bare value, to which the dialog adds the key.
 */
import type { PermissionGroup, PermissionGroupTarget } from '@brondal/shared/permissions/records.ts'
import type { EditableServerProperties } from '@brondal/shared/server-edit/records.ts'
import type { ReactNode } from 'react'
import { NumberInput } from '../dialogs/NumberInput.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { IconSelectButton } from '../server-icons/IconSelectButton.tsx'
import type { ServerField } from './fields.ts'
import { groupSelectOptions } from './group-options.ts'

/** One field of the settings, with its label. */
export function ServerFieldInput({
  field,
  draft,
  saved,
  groups,
  isSaving,
  onChange,
}: {
  /**
   * Its `kind` also narrows its `key`, so that `draft[field.key]` has the right type in each case
   * below.
   */
  field: ServerField
  draft: EditableServerProperties
  saved: EditableServerProperties
  /**
   * Server groups and channel groups are kept apart, and `target` of a group field picks the list.
   */
  groups: Record<PermissionGroupTarget, PermissionGroup[]>
  /**
   * Only the icon button is locked while saving. Other fields stay open, and what is typed there
   * waits for the next edit.
   */
  isSaving: boolean
  onChange(value: string | number | boolean): void
}) {
  const t = useT()
  const label = t(field.label)
  // Each kind returns, so a new kind in `ServerField` needs its own case here.
  switch (field.kind) {
    case 'check':
      return (
        <label className="check">
          <input
            type="checkbox"
            checked={draft[field.key]}
            onChange={({ target }) => onChange(target.checked)}
          />
          {label}
        </label>
      )
    case 'icon':
      return (
        // The button bears its own name.
        <div className="icon-field">
          {label}
          <IconSelectButton
            iconId={draft[field.key]}
            serverUniqueId={draft.virtualserver_unique_identifier}
            size={16}
            isDisabled={isSaving}
            onChange={onChange}
          />
        </div>
      )
    // The same as text, but with room for line breaks.
    case 'lines':
      return (
        <Labelled label={label}>
          <textarea rows={4} value={draft[field.key]} onChange={({ target }) => onChange(target.value)} />
        </Labelled>
      )
    case 'text':
    // Shares the input with plain text. `new-password` asks the browser not to fill in a stored
    // password, which would count as a change. The placeholder goes by `saved`, as typing does not
    // yet set a password on the server.
    case 'password':
      return (
        <Labelled label={label}>
          <input
            {...(field.kind === 'password' && {
              type: 'password',
              autoComplete: 'new-password',
              placeholder: t(
                saved.virtualserver_flag_password
                  ? 'serverEdit.passwordIsSet'
                  : 'serverEdit.field.passwordPlaceholder',
              ),
            })}
            value={draft[field.key]}
            onChange={({ target }) => onChange(target.value)}
          />
        </Labelled>
      )
    // Without a minimum the field accepts negative numbers.
    case 'number':
      return (
        <Labelled label={label}>
          <NumberInput
            // Servers write -1 where there is no limit.
            min={field.min ?? Number.NEGATIVE_INFINITY}
            keepsEmptied
            hasFraction={field.hasFraction}
            value={draft[field.key]}
            onChange={onChange}
          />
        </Labelled>
      )
    case 'choice':
    case 'group': {
      // A choice has fixed texts to translate, while groups bring their own names. The saved group
      // is passed along because it may be missing from the list, as group 9 is in the tests; it
      // then still gets an option.
      const options =
        field.kind === 'choice'
          ? field.choices.map(([value, text]) => ({ id: value, name: t(text) }))
          : groupSelectOptions(groups[field.target], saved[field.key])
      return (
        <Labelled label={label}>
          <select value={draft[field.key]} onChange={({ target }) => onChange(Number(target.value))}>
            {options.map(({ id, name }) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </select>
        </Labelled>
      )
    }
  }
}

/**
 * Wrapping the control ties the label to it without an id. That holds for one control only, so a
 * field with a button of its own, such as the icon, does not use it.
 */
const Labelled = ({ label, children }: { label: string; children: ReactNode }) => (
  // biome-ignore lint/a11y/noLabelWithoutControl: its only child is one.
  <label className="field">
    {label}
    {children}
  </label>
)
