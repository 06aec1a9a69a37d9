import type { ChannelFileEntry } from '@brondal/shared/channel-files/records.ts'
import { isArchiveFile, isAudioFile, isFolder } from './entries.ts'

const FOLDER = 'M3 18V6a1 1 0 0 1 1-1h5l2 3h9a1 1 0 0 1 1 1v9a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1Z'

/** Lines on a grid of 24 by 24. */
const DRAWINGS = {
  up: 'M12 19V5m-6 6 6-6 6 6',
  home: 'm4 11 8-7 8 7M6 9.5V20h12V9.5M10 20v-6h4v6',
  refresh: 'M20 12a8 8 0 1 1-2.4-5.7L20 8.6M20 4v4.6h-4.6',
  upload: 'M12 16V4m-5 5 5-5 5 5M5 20h14',
  download: 'M12 4v12m-5-5 5 5 5-5M5 20h14',
  rename: 'm5 13.5 9.5-9.5 3.5 3.5L8.5 17H5ZM5 21h14',
  folderPlus: `${FOLDER}M12 11v5m-2.5-2.5h5`,
  trash: 'M4 7h16M9 7V4h6v3M6 7l1 13h10l1-13M10 11v5m4-5v5',
  search: 'M17 10.5a6.5 6.5 0 1 1-13 0 6.5 6.5 0 0 1 13 0ZM15.3 15.3 20 20',
  grid: 'M5 4h5v6H5ZM14 4h5v6h-5ZM5 14h5v6H5ZM14 14h5v6h-5Z',
  plus: 'M12 5v14M5 12h14',
  list: 'M9 6h11M9 12h11M9 18h11M4.5 6h.01M4.5 12h.01M4.5 18h.01',
  folder: FOLDER,
  music:
    'M9 18V6l10-2v12M9 18a2.5 2.5 0 1 1-5 0 2.5 2.5 0 0 1 5 0ZM19 16a2.5 2.5 0 1 1-5 0 2.5 2.5 0 0 1 5 0Z',
  archive: 'M3 5h18v4H3ZM5 9v10h14V9M10 13h4',
  file: 'M14 3H7a1 1 0 0 0-1 1v16a1 1 0 0 0 1 1h10a1 1 0 0 0 1-1V7ZM14 3v4h4',
}
export type FileBrowserIconName = keyof typeof DRAWINGS

export function FileBrowserIcon({ name, size = 16 }: { name: FileBrowserIconName; size?: number }) {
  return (
    <svg className="file-browser-icon" viewBox="0 0 24 24" width={size} height={size} aria-hidden="true">
      <path d={DRAWINGS[name]} />
    </svg>
  )
}

/** What an entry is, for the eye. */
export function EntryGlyph({ entry, size = 20 }: { entry: ChannelFileEntry; size?: number }) {
  const kind = entryIconName(entry)
  return (
    <span className="entry-glyph" data-kind={kind}>
      <FileBrowserIcon name={kind} size={size} />
    </span>
  )
}

export function entryIconName(entry: ChannelFileEntry): 'folder' | 'music' | 'archive' | 'file' {
  if (isFolder(entry)) return 'folder'
  if (isAudioFile(entry.name)) return 'music'
  return isArchiveFile(entry.name) ? 'archive' : 'file'
}
