/*
 * Lists the bookmarks that match the search, with a last entry for a new one while there is one.
 * The new bookmark has the empty id throughout: as its entry's id, as the selected id and as the
 * key of its draft. Selection, search and drafts live in the store, so the form beside the list
 * follows each click.
 */
import type { Bookmark } from '@brondal/shared/bookmarks/records.ts'
import { flushSync } from 'react-dom'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import { EntryList } from '../table/EntryList.tsx'
import { exportBookmarks, importBookmarks } from './bookmark-file.ts'
import { findBookmarks, newBookmark, selectedBookmark } from './manager.ts'

export function BookmarkList() {
  const t = useT()
  const bookmarks = useClientStore((state) => state.bookmarks)
  const search = useClientStore((state) => state.bookmarkManager.search)
  const selected = useClientStore(selectedBookmark)
  const drafts = useClientStore((state) => state.bookmarkManager.drafts)
  // Undefined means that there is no new bookmark, while an empty text means one whose name was
  // emptied. The check further down therefore compares with undefined instead of testing for a
  // truthy label.
  const newLabel = useClientStore((state) => newBookmark(state)?.label.trim())
  const { searchBookmarks, selectBookmark, beginBookmark } = useClientStore.getState()

  function begin() {
    // The form has to show the new bookmark before its name field is looked up and marked. An
    // ordinary update could render after that, and the old name would be the one selected.
    flushSync(beginBookmark)
    const name = document.querySelector<HTMLInputElement>('.bookmark-form input')!
    // The next letter would take the place of what people have written.
    if (drafts['']) name.focus()
    else name.select()
  }

  const found = findBookmarks(bookmarks, search)
  // An unsaved draft takes precedence over the address. The entry's name still comes from the kept
  // bookmark, so a changed label shows in the list only after saving.
  const detailOf = ({ id, address, connectOnStartup }: Bookmark) => {
    if (drafts[id]) return t('bookmarks.notSavedYet')
    return connectOnStartup ? `${address} · ${t('bookmarks.autoConnectBadge')}` : address
  }
  const entries = found.map((bookmark) => ({
    id: bookmark.id,
    icon: 'client-bookmark',
    name: bookmark.label,
    detail: detailOf(bookmark),
  }))
  // Added after the filter, so the new bookmark stays in the list whatever people search for.
  if (newLabel !== undefined) {
    const name = newLabel || t('bookmarks.newFavorite')
    entries.push({ id: '', icon: 'client-bookmark_add', name, detail: t('bookmarks.notSavedYet') })
  }
  const nothingFound = t(bookmarks.length === 0 ? 'bookmarks.empty' : 'bookmarks.noSearchResults')

  return (
    <EntryList
      title={`${t('bookmarks.yourServers')} (${bookmarks.length})`}
      entries={entries}
      note={found.length === 0 ? nothingFound : undefined}
      selected={selected?.id ?? ''}
      onSelect={(id) => (id ? selectBookmark(id) : beginBookmark())}
      search={search}
      searchLabel={t('bookmarks.searchPlaceholder')}
      onSearch={searchBookmarks}
    >
      <button type="button" onClick={begin}>
        {t('bookmarks.newButton')}
      </button>
      <button type="button" onClick={exportBookmarks}>
        {t('common.export')}
      </button>
      <button type="button" onClick={importBookmarks}>
        {t('common.import')}
      </button>
    </EntryList>
  )
}
