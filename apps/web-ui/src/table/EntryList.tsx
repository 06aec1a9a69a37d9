import { type ReactNode, useMemo } from 'react'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { type Column, Table } from './Table.tsx'
import './entry-list.css'

/** `detail` is the line below the name. */
export type Entry = { id: string; icon: string; name: string; detail: string }

/** A list beside the form of its selected entry, with a search above it and buttons below. */
export function EntryList({
  title,
  entries,
  note,
  selected,
  onSelect,
  search,
  searchLabel,
  onSearch,
  children,
}: {
  title: string
  entries: Entry[]
  /** Why nothing is found, while that is so. */
  note?: string
  selected?: string
  onSelect(id: string): void
  search: string
  searchLabel: string
  onSearch(text: string): void
  children: ReactNode
}) {
  const columns = useMemo<Column<Entry>[]>(
    () => [{ id: 'name', title, width: 'minmax(0, 1fr)', cell: drawEntry }],
    [title],
  )
  return (
    <div className="entry-list">
      <input
        // biome-ignore lint/a11y/noAutofocus: people have just opened the list to find something.
        autoFocus
        type="search"
        placeholder={searchLabel}
        aria-label={searchLabel}
        value={search}
        onChange={({ target }) => onSearch(target.value)}
        onKeyDown={(event) => {
          if (event.key !== 'Enter') return
          // Around the list may be a form, which has nothing to do with the search.
          event.preventDefault()
          if (entries[0]) onSelect(entries[0].id)
        }}
      />
      {note && entries.length > 0 && <p className="muted">{note}</p>}
      <Table
        label={title}
        columns={columns}
        rows={entries}
        keyOf={({ id }) => id}
        note={note}
        selected={selected}
        onSelect={({ id }) => onSelect(id)}
      />
      <footer>{children}</footer>
    </div>
  )
}

const drawEntry = ({ icon, name, detail }: Entry) => (
  <div className="entry" title={`${name}\n${detail}`}>
    <SpriteIcon id={icon} />
    <strong>{name}</strong>
    <small className="muted">{detail}</small>
  </div>
)
