import type { ContextMenuItem } from '@brondal/shared/context-menu/records.ts'
import { entry, sep, showMenu } from './entries.ts'

/** Each shows one menu and answers the id of the chosen entry, or null. */

export function showBookmarkContextMenu(
  x: number,
  y: number,
  { connectOnStartup, canEdit }: { connectOnStartup: boolean; canEdit: boolean },
) {
  const items = [
    entry('bookmark.connect', 'context.bookmark.connect', 'connect'),
    entry('bookmark.connectNewTab', 'context.bookmark.connectNewTab', 'connect'),
    sep,
    tick('bookmark.toggleStartup', 'context.bookmark.connectOnStartup', connectOnStartup),
    ...(canEdit ? [entry('bookmark.edit', 'context.bookmark.edit', 'bookmark_edit_name')] : []),
  ]
  return showMenu(items, x, y)
}

export function showChatContextMenu(
  x: number,
  y: number,
  options: {
    hasSelection: boolean
    canDeleteMessage: boolean
    showEmoticons: boolean
    showLineMarkers: boolean
    canClear: boolean
    canClose: boolean
    canCloseAll: boolean
  },
) {
  const items = [
    ...copyEntries(options.hasSelection),
    ...(options.canDeleteMessage ? [entry('chat.deleteMessage', 'context.chat.deleteMessage')] : []),
    sep,
    tick('chat.toggle.emoticons', 'context.chat.showEmoticons', options.showEmoticons),
    tick('chat.toggle.lineMarkers', 'context.chat.showLineMarkers', options.showLineMarkers),
    sep,
    entry('chat.clear', 'context.chat.clear', undefined, { enabled: options.canClear }),
    entry('chat.close', 'context.chat.close', undefined, { enabled: options.canClose }),
    entry('chat.closeAll', 'context.chat.closeAll', undefined, { enabled: options.canCloseAll }),
  ]
  return showMenu(items, x, y)
}

/** For text that people can copy but not change. */
export function showCopyTextContextMenu(x: number, y: number, { hasSelection }: { hasSelection: boolean }) {
  return showMenu(copyEntries(hasSelection), x, y)
}

const copyEntries = (hasSelection: boolean) => [
  entry('chat.copy', 'context.chat.copy', undefined, { enabled: hasSelection }),
  entry('chat.selectAll', 'context.chat.selectAll'),
]

function tick(id: string, label: Parameters<typeof entry>[1], checked: boolean): ContextMenuItem {
  return entry(id, label, undefined, { type: 'checkbox', checked })
}

export function showPrivilegeKeyContextMenu(x: number, y: number) {
  const items = [
    entry('privilegeKey.copy', 'context.privilegeKey.copy', 'copy'),
    sep,
    entry('privilegeKey.delete', 'context.privilegeKey.delete', 'delete'),
  ]
  return showMenu(items, x, y)
}

export function showPlaylistTrackContextMenu(
  x: number,
  y: number,
  { isCurrent, hasUrl }: { isCurrent: boolean; hasUrl: boolean },
) {
  const items = [
    entry('playlist.play', isCurrent ? 'context.playlist.replay' : 'context.playlist.play', 'play'),
    entry('playlist.copyUrl', 'context.playlist.copyUrl', 'copy', { enabled: hasUrl }),
    sep,
    entry('playlist.delete', 'context.playlist.delete', 'delete'),
  ]
  return showMenu(items, x, y)
}

export function showChannelFileContextMenu(
  x: number,
  y: number,
  options: {
    canAddToPlaylist: boolean
    canDownload: boolean
    isDirectory: boolean
    canRename: boolean
    canDelete: boolean
  },
) {
  const items = [
    options.canAddToPlaylist && entry('file.addToPlaylist', 'context.file.addToPlaylist', 'play'),
    options.canDownload && entry('file.download', 'context.file.download', 'download'),
    options.isDirectory && entry('file.open', 'context.file.open', 'folder'),
    options.canRename && entry('file.rename', 'context.file.rename', 'edit'),
    sep,
    options.canDelete && entry('file.delete', 'context.file.delete', 'delete'),
  ]
  return showMenu(
    items.filter((item) => item !== false),
    x,
    y,
  )
}
