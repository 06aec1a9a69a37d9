import type { ChannelFileEntry } from '@brondal/shared/channel-files/records.ts'
import { type ReactNode, useMemo } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { type Column, type Modifiers, Table } from '../table/Table.tsx'
import { EntryName } from './EntryName.tsx'
import { isFolder } from './entries.ts'
import { entryTypeLabel, formatDatetime, formatSize } from './entry-texts.ts'
import { EntryGlyph } from './FileBrowserIcon.tsx'
import type { UseFileBrowser } from './file-browser.ts'

export type EntryListProps = {
  label: string
  entries: ChannelFileEntry[]
  /** Stands in place of entries while there are none. */
  note: ReactNode
  /** By their names. */
  selected: readonly string[]
  useBrowser: UseFileBrowser
  onSelect(entry: ChannelFileEntry, modifiers: Modifiers): void
  onOpen(entry: ChannelFileEntry): void
  onMenu(entry: ChannelFileEntry, x: number, y: number): void
}

/** Entries with all that is known of them. */
export function FileList({ useBrowser, entries, ...table }: EntryListProps) {
  const t = useT()
  const columns = useMemo(
    (): Column<ChannelFileEntry>[] => [
      {
        id: 'name',
        title: t('channelFiles.column.name'),
        width: '3fr',
        cell: (entry) => (
          <span className="named-entry">
            <EntryGlyph entry={entry} size={18} />
            <EntryName entry={entry} useBrowser={useBrowser} />
          </span>
        ),
      },
      {
        id: 'size',
        title: t('channelFiles.column.size'),
        width: '90px',
        isNumber: true,
        cell: (entry) => (isFolder(entry) ? '' : formatSize(entry.size)),
      },
      { id: 'type', title: t('channelFiles.column.type'), cell: (entry) => entryTypeLabel(entry, t) },
      {
        id: 'modified',
        title: t('channelFiles.column.modified'),
        width: '150px',
        cell: ({ datetime }) => formatDatetime(datetime),
      },
    ],
    [t, useBrowser],
  )
  return <Table {...table} columns={columns} rows={entries} keyOf={({ name }) => name} />
}
