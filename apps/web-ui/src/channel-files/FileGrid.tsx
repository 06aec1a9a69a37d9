import type { ChannelFileEntry } from '@brondal/shared/channel-files/records.ts'
import { type KeyboardEvent, type MouseEvent, memo, useId, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { readingKey } from '../page/reading-key.ts'
import type { Modifiers } from '../table/Table.tsx'
import { rowsToDraw } from '../table/visible-rows.ts'
import { EntryName } from './EntryName.tsx'
import { EntryGlyph } from './FileBrowserIcon.tsx'
import type { EntryListProps } from './FileList.tsx'
import type { UseFileBrowser } from './file-browser.ts'
import './file-grid.css'
import { indexForKey, type TilePlace } from './tile-keys.ts'
import { TILE_HEIGHT, useVisibleTiles } from './visible-tiles.ts'

/** Entries as tiles. Only those in view are in the page. */
export function FileGrid({
  label,
  entries,
  note,
  selected,
  useBrowser,
  onSelect,
  onOpen,
  onMenu,
}: EntryListProps) {
  const id = useId()
  const scroller = useRef<HTMLDivElement>(null)
  const { columns, first, end } = useVisibleTiles(scroller)
  /** Where the keyboard is. It goes on there when the entry has gone. */
  const [place, setPlace] = useState<{ entry?: ChannelFileEntry; index: number }>({ index: 0 })
  const isHere = entries[0]?.path === place.entry?.path
  const indexOf = (wanted?: string) => entries.findIndex(({ name }) => name === wanted)
  const keptIndex = isHere ? indexOf(place.entry?.name) : -1
  // With a new name it is still the same entry.
  const activeIndex = keptIndex < 0 && selected.length === 1 ? indexOf(selected[0]) : keptIndex
  const selectedNames = new Set(selected)

  const entryAt = ({ target }: MouseEvent) => {
    const tile = (target as Element).closest<HTMLElement>('[data-tile]')
    return tile ? entries[Number(tile.dataset.tile)] : undefined
  }
  function select(entry: ChannelFileEntry, modifiers: Modifiers) {
    setPlace({ entry, index: entries.indexOf(entry) })
    onSelect(entry, modifiers)
  }

  function tileForKey(event: KeyboardEvent, from: TilePlace) {
    const rowsPerPage = Math.floor(event.currentTarget.clientHeight / TILE_HEIGHT)
    return indexForKey(readingKey(event), from, { count: entries.length, columns, rowsPerPage })
  }

  function press(event: KeyboardEvent) {
    if (event.target !== scroller.current || event.altKey) return
    const active = entries[activeIndex]
    const next = entries[tileForKey(event, active ? activeIndex : { start: isHere ? place.index : 0 })]
    if (next) {
      flushSync(() => select(next, event))
      document.getElementById(`${id}-${entries.indexOf(next)}`)?.scrollIntoView({ block: 'nearest' })
    } else if (event.key === 'Enter' && active) onOpen(active)
    else if (active && (event.key === 'ContextMenu' || (event.key === 'F10' && event.shiftKey))) {
      const { left, bottom } = document.getElementById(`${id}-${activeIndex}`)!.getBoundingClientRect()
      onMenu(active, left, bottom)
    } else return
    event.preventDefault()
  }

  return (
    <div
      ref={scroller}
      role="listbox"
      className="file-grid"
      aria-label={label}
      aria-describedby={entries.length === 0 ? `${id}-note` : undefined}
      aria-multiselectable="true"
      aria-activedescendant={activeIndex < 0 ? undefined : `${id}-${activeIndex}`}
      tabIndex={0}
      onKeyDown={press}
      onClick={(event) => {
        const entry = entryAt(event)
        if (entry) select(entry, event)
      }}
      onDoubleClick={(event) => {
        const entry = entryAt(event)
        if (entry) onOpen(entry)
      }}
      onContextMenu={(event) => {
        event.preventDefault()
        const entry = entryAt(event)
        if (entry) onMenu(entry, event.clientX, event.clientY)
      }}
    >
      {entries.length === 0 && (
        <p id={`${id}-note`} className="muted" aria-hidden="true">
          {note}
        </p>
      )}
      <div style={{ height: Math.ceil(entries.length / columns) * TILE_HEIGHT }}>
        {rowsToDraw({ first, end }, entries.length, [activeIndex]).map((index) => {
          const entry = entries[index]!
          return (
            <Tile
              key={entry.name}
              id={`${id}-${index}`}
              entry={entry}
              index={index}
              columns={columns}
              isSelected={selectedNames.has(entry.name)}
              isActive={index === activeIndex}
              useBrowser={useBrowser}
            />
          )
        })}
      </div>
    </div>
  )
}

const Tile = memo(function Tile(props: {
  id: string
  entry: ChannelFileEntry
  index: number
  columns: number
  isSelected: boolean
  isActive: boolean
  useBrowser: UseFileBrowser
}) {
  const { id, entry, index, columns, isSelected, isActive, useBrowser } = props
  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the list has the focus.
    <div
      id={id}
      role="option"
      className={isActive ? 'active' : undefined}
      aria-selected={isSelected}
      data-tile={index}
      title={entry.name}
      style={{
        top: Math.floor(index / columns) * TILE_HEIGHT,
        insetInlineStart: `${((index % columns) * 100) / columns}%`,
        width: `${100 / columns}%`,
        height: TILE_HEIGHT,
      }}
    >
      <EntryGlyph entry={entry} size={28} />
      <EntryName entry={entry} useBrowser={useBrowser} />
    </div>
  )
})
