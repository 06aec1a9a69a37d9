import type { PermissionValue } from '@brondal/shared/permissions/records.ts'
import { useT } from '../../i18n/I18nProvider.tsx'
import { isBooleanPermission, type PermissionMode } from './changes.ts'
import type { UseEditor } from './editor.ts'
import { pendingKey } from './editor-state.ts'
import { PermissionNumberField } from './PermissionNumberField.tsx'

/** Each cell follows its own permission: a change draws nothing else. */
type Cell = { useEditor: UseEditor; name: string }

const useEntry = ({ useEditor, name }: Cell): PermissionValue | undefined =>
  useEditor(({ values }) => values?.entries?.get(name))

const usePending = ({ useEditor, name }: Cell, mode: PermissionMode): boolean =>
  useEditor(({ pending }) => pending.has(pendingKey(mode, name)))

export function PermissionName(cell: Cell & { description: string }) {
  const isAssigned = useEntry(cell) !== undefined
  return (
    <span className={isAssigned ? 'assigned' : undefined} title={cell.description || undefined}>
      {cell.name}
    </span>
  )
}

/** The value, by whatever people set it with. */
export function PermissionValueCell(cell: Cell) {
  const t = useT()
  const { useEditor, name } = cell
  const entry = useEntry(cell)
  const isPending = usePending(cell, 'value')
  const { updatePermission } = useEditor.getState()
  const label = `${name}: ${t('permissions.column.value')}`

  function set(value: number | undefined) {
    if (value !== undefined) updatePermission(name, 'value', { value })
    else if (entry) updatePermission(name, 'value', { remove: true })
  }

  if (name === 'i_group_show_name_in_tree')
    return (
      <select
        aria-label={label}
        value={entry?.value ?? ''}
        onChange={({ target }) => set(Number(target.value))}
      >
        {!entry && <option value="">—</option>}
        <option value={0}>{t('permissions.groupShowName.none')}</option>
        <option value={1}>{t('permissions.groupShowName.front')}</option>
        <option value={2}>{t('permissions.groupShowName.back')}</option>
      </select>
    )
  if (isBooleanPermission(name)) {
    // Other programs give a 0 to hold people back. One beside a mere power to grant was given by nobody.
    const isZero = entry?.value === 0 && (entry.negated || entry.skip || entry.granted === undefined)
    return (
      <input
        type="checkbox"
        aria-label={label}
        ref={(box) => {
          if (box) box.indeterminate = isZero
        }}
        checked={!!entry?.value}
        onChange={({ target }) => set(target.checked && !isZero ? 1 : undefined)}
      />
    )
  }
  return <PermissionNumberField label={label} value={entry?.value} isHeld={isPending} onCommit={set} />
}

export function PermissionFlag(cell: Cell & { flag: 'skip' | 'negated'; label: string }) {
  const { useEditor, name, flag, label } = cell
  const entry = useEntry(cell)
  return (
    <input
      type="checkbox"
      aria-label={`${name}: ${label}`}
      disabled={!entry}
      checked={entry?.[flag] ?? false}
      onChange={({ target }) =>
        useEditor.getState().updatePermission(name, 'value', { [flag]: target.checked })
      }
    />
  )
}

/** The power that it takes to change the permission here. */
export function PermissionGrant(cell: Cell) {
  const t = useT()
  const { useEditor, name } = cell
  const granted = useEntry(cell)?.granted
  const isPending = usePending(cell, 'grant')

  function commit(value: number | undefined) {
    const { updatePermission } = useEditor.getState()
    if (value !== undefined) updatePermission(name, 'grant', { granted: value })
    else if (granted !== undefined) updatePermission(name, 'grant', { remove: true })
  }

  return (
    <PermissionNumberField
      label={`${name}: ${t('permissions.column.granted')}`}
      value={granted}
      isHeld={isPending}
      onCommit={commit}
    />
  )
}
