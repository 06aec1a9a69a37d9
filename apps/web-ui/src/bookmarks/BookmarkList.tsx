import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import { EntryList } from '../table/EntryList.tsx'
import { exportBookmarks, importBookmarks } from './bookmark-file.ts'
import { findBookmarks, selectedBookmark, shownDraft } from './manager.ts'

export function BookmarkList() {
  const t = useT()
  const bookmarks = useClientStore((state) => state.bookmarks)
  const search = useClientStore((state) => state.bookmarkManager.search)
  const selected = useClientStore(selectedBookmark)
  const newLabel = useClientStore((state) => !selectedBookmark(state) && shownDraft(state).label.trim())
  const { searchBookmarks, selectBookmark, beginBookmark } = useClientStore.getState()

  function begin() {
    beginBookmark()
    document.querySelector<HTMLElement>('.bookmark-form input')!.focus()
  }

  const found = findBookmarks(bookmarks, search)
  const entries = found.map(({ id, label, address, connectOnStartup }) => ({
    id,
    icon: 'client-bookmark',
    name: label,
    detail: connectOnStartup ? `${address} · ${t('bookmarks.autoConnectBadge')}` : address,
  }))
  if (newLabel !== false) {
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
      // The new one is there only while it is selected.
      onSelect={(id) => id && selectBookmark(id)}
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
