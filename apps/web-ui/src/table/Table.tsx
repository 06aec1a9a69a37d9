import {
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useId,
  useRef,
  useState,
} from 'react'
import { flushSync } from 'react-dom'
import { type Sort, TableHead } from './TableHead.tsx'
import { TableRow } from './TableRow.tsx'
import { rowsPerPage, rowsToDraw, useVisibleRows } from './visible-rows.ts'
import './table.css'

export type Column<Row> = {
  id: string
  title: string
  /** As a track of a CSS grid, such as "6em" or "2fr". Without it, columns share what is left. */
  width?: string
  isNumber?: boolean
  cell(row: Row): ReactNode
}

type RowKey = string | number
export type Modifiers = { shiftKey: boolean; ctrlKey: boolean; metaKey: boolean }

/**
 * A list with columns. Its head stays, and only the rows in view are in the page. A row is drawn again only when it, its
 * selection or `columns` is another: keep both as they are (`useMemo`) where there is much to draw.
 */
export function Table<Row>({
  label,
  columns,
  rows,
  keyOf,
  note,
  isLoading,
  selected,
  onSelect,
  onOpen,
  onMenu,
  rowClass,
  sort,
  onSort,
}: {
  /** What is listed, for those who don't see it. */
  label: string
  columns: Column<Row>[]
  rows: readonly Row[]
  keyOf(row: Row, index: number): RowKey
  /** Stands in place of rows while there are none. */
  note?: ReactNode
  /** Newer rows are on their way. */
  isLoading?: boolean
  /** A list means that several rows can be selected. */
  selected?: RowKey | readonly RowKey[] | null
  /** By a click or with the arrow keys. Without it, the keys scroll. */
  onSelect?(row: Row, modifiers: Modifiers): void
  /** By a double click or Enter. */
  onOpen?(row: Row, modifiers: Modifiers): void
  onMenu?(row: Row, x: number, y: number): void
  rowClass?(row: Row): string | undefined
  sort?: Sort
  /** With it, the titles of the columns are buttons. */
  onSort?(column: string): void
}) {
  const id = useId()
  const scroller = useRef<HTMLTableElement>(null)
  const visible = useVisibleRows(scroller)
  const [lastKey, setLastKey] = useState<RowKey | null>(null)
  const selectedKeys = new Set([selected ?? []].flat())
  /** Where the keyboard is. */
  const activeKey = Array.isArray(selected) ? lastKey : selected
  const activeIndex = activeKey == null ? -1 : rows.findIndex((row, index) => keyOf(row, index) === activeKey)

  // A row that was selected from elsewhere, such as a new one, may be far down.
  const outsideKey = activeIndex >= 0 && activeKey !== lastKey ? activeKey : undefined
  useEffect(() => {
    if (outsideKey !== undefined)
      scroller.current!.querySelector('.active')?.scrollIntoView({ block: 'nearest' })
  }, [outsideKey])

  // Where people are stays in view when details below the table take some of its room.
  useEffect(() => {
    const table = scroller.current!
    const resizing = new ResizeObserver(() =>
      table.querySelector('.active')?.scrollIntoView({ block: 'nearest' }),
    )
    resizing.observe(table)
    return () => resizing.disconnect()
  }, [])

  /** -1 beside the rows, and on the fields and buttons in them. */
  const indexAt = ({ target }: MouseEvent): number => {
    const isOnControl = (target as Element).closest('button, input, select, textarea, a')
    const row = isOnControl ? null : (target as Element).closest<HTMLElement>('[data-row]')
    return Number(row?.dataset.row ?? -1)
  }

  function select(index: number, modifiers: Modifiers) {
    setLastKey(keyOf(rows[index]!, index))
    onSelect?.(rows[index]!, modifiers)
  }

  function press(event: KeyboardEvent) {
    // Fields and buttons in the cells have keys of their own.
    if (event.target !== scroller.current || event.altKey) return
    const active = rows[activeIndex]
    const next = indexForKey(event.key, activeIndex, rows.length, rowsPerPage(scroller.current))
    if (next !== undefined && onSelect && rows.length > 0) {
      flushSync(() => select(next, event))
      document.getElementById(`${id}-${next}`)?.scrollIntoView({ block: 'nearest' })
    } else if (event.key === 'Enter' && active && onOpen) onOpen(active, event)
    else if (isMenuKey(event) && active && onMenu) {
      const { left, bottom } = document.getElementById(`${id}-${activeIndex}`)!.getBoundingClientRect()
      onMenu(active, left + MENU_INDENT, bottom)
    } else return
    event.preventDefault()
  }

  return (
    <table
      ref={scroller}
      // biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: people select its rows.
      role="grid"
      className="table"
      style={
        { '--columns': columns.map((column) => trackOf(column, Boolean(onSort))).join(' ') } as CSSProperties
      }
      tabIndex={0}
      aria-label={label}
      aria-busy={isLoading}
      aria-rowcount={rows.length + 1}
      aria-multiselectable={Array.isArray(selected)}
      aria-activedescendant={activeIndex < 0 ? undefined : `${id}-${activeIndex}`}
      onKeyDown={press}
      onClick={(event) => {
        const index = indexAt(event)
        if (index >= 0) select(index, event)
      }}
      onDoubleClick={(event) => {
        const row = rows[indexAt(event)]
        if (row) onOpen?.(row, event)
      }}
      onContextMenu={(event) => {
        const row = rows[indexAt(event)]
        if (!row || !onMenu) return
        event.preventDefault()
        onMenu(row, event.clientX, event.clientY)
      }}
    >
      <TableHead columns={columns} sort={sort} onSort={onSort} />
      <tbody style={{ height: `calc(${Math.max(1, rows.length)} * var(--row-height))` }}>
        {rows.length === 0 && (
          <tr className="note">
            <td colSpan={columns.length}>{note}</td>
          </tr>
        )}
        {rowsToDraw(visible, rows.length, [activeIndex]).map((index) => {
          const row = rows[index]!
          const key = keyOf(row, index)
          return (
            <TableRow
              key={key}
              id={`${id}-${index}`}
              row={row}
              columns={columns}
              index={index}
              isSelected={selectedKeys.has(key)}
              isActive={index === activeIndex}
              className={rowClass?.(row)}
            />
          )
        })}
      </tbody>
    </table>
  )
}

const MENU_INDENT = 24

/** A width in "em" fits the cells. In some languages the title needs more, also for the arrow of what is sorted. */
function trackOf<Row>({ width = 'minmax(7em, 1fr)', title }: Column<Row>, isSortable: boolean): string {
  const titleWidth = 0.57 * title.length + (isSortable ? 3.4 : 1.2)
  return /^[\d.]+em$/.test(width) ? `max(${width}, ${titleWidth.toFixed(1)}em)` : width
}

function indexForKey(key: string, index: number, count: number, perPage: number): number | undefined {
  const steps: Record<string, number> = {
    ArrowDown: index + 1,
    ArrowUp: index - 1,
    PageDown: index + perPage,
    PageUp: index - perPage,
    Home: 0,
    End: count - 1,
  }
  const wanted = steps[key]
  return wanted === undefined ? undefined : Math.max(0, Math.min(count - 1, wanted))
}

const isMenuKey = ({ key, shiftKey }: KeyboardEvent) => key === 'ContextMenu' || (key === 'F10' && shiftKey)
