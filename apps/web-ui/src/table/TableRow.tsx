import { memo, type ReactNode } from 'react'
import { tellWholeText } from '../page/whole-text.ts'

export const TableRow = memo(function TableRow(props: {
  id: string
  row: unknown
  columns: { id: string; isNumber?: boolean; cell(row: unknown): ReactNode }[]
  index: number
  isSelected: boolean
  isActive: boolean
  className?: string
}) {
  const { id, row, columns, index, isSelected, isActive, className } = props
  const classes = [index % 2 === 1 && 'odd', isActive && 'active', className]
  return (
    <tr
      id={id}
      aria-rowindex={index + 2}
      aria-selected={isSelected}
      data-row={index}
      className={classes.filter(Boolean).join(' ')}
      style={{ top: `calc(${index} * var(--row-height))` }}
    >
      {columns.map(({ id, isNumber, cell }) => (
        <td key={id} className={isNumber ? 'number' : undefined} onPointerEnter={tellWholeText}>
          {cell(row)}
        </td>
      ))}
    </tr>
  )
})
