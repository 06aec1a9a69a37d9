import { tellWholeText } from '../page/whole-text.ts'

export type Sort = { column: string; isDescending: boolean }

export function TableHead({
  columns,
  sort,
  onSort,
}: {
  columns: { id: string; title: string; isNumber?: boolean }[]
  sort?: Sort
  onSort?(column: string): void
}) {
  return (
    <thead>
      <tr>
        {columns.map(({ id, title, isNumber }) => {
          const direction = sort?.column === id ? (sort.isDescending ? 'descending' : 'ascending') : undefined
          return (
            <th
              key={id}
              scope="col"
              // Above buttons, there is nothing to say.
              role={title ? undefined : 'gridcell'}
              className={isNumber ? 'number' : undefined}
              aria-sort={direction}
              onPointerEnter={tellWholeText}
            >
              {onSort ? (
                <button type="button" className="quiet" onClick={() => onSort(id)}>
                  {title}
                  {direction && <span aria-hidden="true">{direction === 'ascending' ? '▲' : '▼'}</span>}
                </button>
              ) : (
                title
              )}
            </th>
          )
        })}
      </tr>
    </thead>
  )
}
