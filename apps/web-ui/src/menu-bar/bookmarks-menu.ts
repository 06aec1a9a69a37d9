import type { Bookmark } from '@brondal/shared/bookmarks/records.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { type AppMenu, type AppMenuItem, entry, opens } from '../menus/menu.ts'
import { showBookmarkContextMenu } from '../menus/small-menus.ts'
import { useClientStore } from '../store/client-store.ts'
import type { MenuState } from './menu-state.ts'

export function bookmarksMenu({ t, bookmarks, isConnected, isConnecting }: MenuState): AppMenu {
  const { addCurrentServerBookmark } = useClientStore.getState()
  return {
    id: 'bookmarks',
    label: t('menu.bookmarks'),
    groups: [
      [
        entry('add-bookmark', t('menu.bookmarks.add'), 'bookmark_add', {
          disabled: !isConnected,
          onClick: () => addCurrentServerBookmark().catch(tellNotSaved),
        }),
        entry('manage-bookmarks', t('menu.bookmarks.manage'), 'bookmark_manager', {
          shortcut: 'Ctrl+B',
          ...opens('bookmarkDialogOpen'),
        }),
      ],
      bookmarks.map((bookmark) => bookmarkEntry(bookmark, isConnecting)),
    ],
  }
}

function bookmarkEntry(bookmark: Bookmark, disabled: boolean): AppMenuItem {
  const { connectBookmark } = useClientStore.getState()
  return entry(`bookmark-${bookmark.id}`, bookmark.label, 'bookmark', {
    disabled,
    onClick: () => connectBookmark(bookmark),
    onMiddleClick: () => connectBookmark(bookmark, { newTab: true }),
    onContextMenu: (x, y) => openContextMenu(bookmark, x, y),
  })
}

async function openContextMenu(bookmark: Bookmark, x: number, y: number) {
  const connectOnStartup = bookmark.connectOnStartup ?? false
  const { isDialogOffered, openDialog } = useClientStore.getState()
  const canEdit = isDialogOffered('bookmarkDialogOpen')
  const action = await showBookmarkContextMenu(x, y, { connectOnStartup, canEdit })
  const { connectionState, connectBookmark, saveBookmark } = useClientStore.getState()
  // Another connect may have begun while the menu was open.
  if (action === 'bookmark.connect' && connectionState !== 'connecting') await connectBookmark(bookmark)
  if (action === 'bookmark.connectNewTab') await connectBookmark(bookmark, { newTab: true })
  if (action === 'bookmark.edit') openDialog('bookmarkDialogOpen', { focusBookmarkId: bookmark.id })
  if (action === 'bookmark.toggleStartup') {
    const { lastUsed: _, ...saved } = bookmark
    await saveBookmark({ ...saved, connectOnStartup: !connectOnStartup }).catch(tellNotSaved)
  }
}

const tellNotSaved = (error: unknown) => useClientStore.getState().pushLocalEvent(errorText(error), 'error')
