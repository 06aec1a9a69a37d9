import type { ChannelFileEntry } from '@brondal/shared/channel-files/records.ts'
import { showChannelFileContextMenu } from '../menus/small-menus.ts'
import { isFolder } from './entries.ts'
import type { FileBrowser } from './file-browser.ts'
import { only } from './selection.ts'
import { isSong } from './song-picks.ts'

/** The menu of an entry. On a selected one it is about all that are selected. */
export async function openEntryMenu(
  { isBusy, isPicking, select, open, addToPlaylist, download, openField, remove }: FileBrowser,
  entry: ChannelFileEntry,
  selected: readonly ChannelFileEntry[],
  { x, y }: { x: number; y: number },
): Promise<void> {
  if (isBusy) return
  const isSelected = selected.includes(entry)
  if (!isSelected) select(only(entry.name))
  const meant = isSelected ? selected : [entry]
  const isOne = meant.length === 1
  const choice = await showChannelFileContextMenu(x, y, {
    canAddToPlaylist: isPicking && isOne && isSong(entry),
    canDownload: !isPicking && !meant.some(isFolder),
    isDirectory: isOne && isFolder(entry),
    canRename: !isPicking && isOne,
    canDelete: !isPicking,
  })
  if (choice === 'file.open') open(entry)
  if (choice === 'file.addToPlaylist') addToPlaylist(meant)
  if (choice === 'file.download') download(meant)
  if (choice === 'file.rename') openField(entry)
  if (choice === 'file.delete') remove(meant)
}
