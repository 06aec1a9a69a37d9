import type { PermissionInfo } from '@brondal/shared/permissions/records.ts'
import { type FocusEvent, type KeyboardEvent, type ReactNode, useMemo, useRef, useState } from 'react'
import { useT } from '../../i18n/I18nProvider.tsx'
import { type Column, Table } from '../../table/Table.tsx'
import { type CatalogRow, shownRows } from './catalog-rows.ts'
import type { UseEditor } from './editor.ts'
import { currentValues } from './editor-state.ts'
import { PermissionFlag, PermissionGrant, PermissionName, PermissionValueCell } from './PermissionCells.tsx'

/** All permissions under their headings, with what the chosen group, channel or person has of them. */
export function PermissionTable({
  useEditor,
  rows,
  isWanted,
}: {
  useEditor: UseEditor
  rows: readonly CatalogRow[]
  isWanted(permission: PermissionInfo): boolean
}) {
  const t = useT()
  const isLoading = useEditor((state) => !currentValues(state))
  const collapsed = useEditor((state) => state.collapsed)
  const [selected, setSelected] = useState<string>()
  const frame = useRef<HTMLDivElement>(null)
  const shown = useMemo(() => shownRows(rows, isWanted, collapsed), [rows, isWanted, collapsed])

  const columns = useMemo((): Column<CatalogRow>[] => {
    const cellOf = (cell: (name: string) => ReactNode) => (row: CatalogRow) =>
      row.permission && cell(row.permission.name)
    const flag = (flag: 'skip' | 'negated', title: string): Column<CatalogRow> => ({
      id: flag,
      title,
      width: '4.8em',
      cell: cellOf((name) => <PermissionFlag useEditor={useEditor} name={name} flag={flag} label={title} />),
    })
    return [
      {
        id: 'permission',
        title: t('permissions.column.permission'),
        cell: ({ key, name, depth, permission }) => (
          <div style={{ paddingInlineStart: depth * INDENT }}>
            {permission ? (
              <PermissionName useEditor={useEditor} {...permission} />
            ) : (
              <Heading useEditor={useEditor} id={key} name={name} />
            )}
          </div>
        ),
      },
      {
        id: 'value',
        title: t('permissions.column.value'),
        width: '6.5em',
        cell: cellOf((name) => <PermissionValueCell useEditor={useEditor} name={name} />),
      },
      flag('skip', t('permissions.column.skip')),
      flag('negated', t('permissions.column.negate')),
      {
        id: 'granted',
        title: t('permissions.column.granted'),
        width: '5.3em',
        cell: cellOf((name) => <PermissionGrant useEditor={useEditor} name={name} />),
      },
    ]
  }, [t, useEditor])

  /** A row that people are in stays in the page while they scroll, and with it what they have typed. */
  function selectRowOf({ target }: FocusEvent<HTMLElement>) {
    const place = target.closest<HTMLElement>('[data-row]')?.dataset.row
    if (place !== undefined) setSelected(shown[Number(place)]?.key)
  }

  /** Back to the table, where the arrow keys lead to the next permission. */
  function leaveField(event: KeyboardEvent) {
    const { key, target } = event
    if (!['Enter', 'Escape'].includes(key) || !(target as Element).matches('td :is(input, select)')) return
    // Elsewhere, Escape closes the window.
    if (key === 'Escape') event.preventDefault()
    frame.current?.querySelector('table')?.focus()
  }

  function open({ key, permission }: CatalogRow) {
    if (!permission) return useEditor.getState().toggleHeading(key)
    const field = frame.current?.querySelector<HTMLElement>(FIELD_OF_SELECTED)
    field?.focus()
    if (field instanceof HTMLInputElement) field.select()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only follows the keyboard.
    <div ref={frame} className="permission-table" onFocus={selectRowOf} onKeyDown={leaveField}>
      <Table
        label={t('permissions.fallbackTab')}
        columns={columns}
        rows={shown}
        keyOf={({ key }) => key}
        isLoading={isLoading}
        selected={selected}
        onSelect={({ key }) => setSelected(key)}
        onOpen={open}
        rowClass={({ permission }) => (permission ? undefined : 'heading')}
      />
    </div>
  )
}

const INDENT = 8
const FIELD_OF_SELECTED = '[aria-selected="true"] :is(input, select)'

function Heading({ useEditor, id, name }: { useEditor: UseEditor; id: string; name: string }) {
  const isCollapsed = useEditor(({ collapsed }) => collapsed.has(id))
  return (
    <button
      type="button"
      className="quiet"
      // Enter does the same in the table.
      tabIndex={-1}
      aria-expanded={!isCollapsed}
      onClick={() => useEditor.getState().toggleHeading(id)}
    >
      <span aria-hidden="true">{isCollapsed ? '▸' : '▾'}</span>
      {name}
    </button>
  )
}
