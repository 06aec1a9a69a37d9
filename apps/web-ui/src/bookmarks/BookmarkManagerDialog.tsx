/*
 * Puts the list and the form side by side, with buttons to connect, delete, save and close. The
 * parts share no props: list, form and buttons read the selection and the drafts from the store,
 * and act on them through the manager's functions. Drafts stay in the store when the dialog
 * closes, so people find their changes again the next time.
 */
import { useLayoutEffect } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'
import { BookmarkForm } from './BookmarkForm.tsx'
import { BookmarkList } from './BookmarkList.tsx'
import { type ManagerTarget, selectedBookmark, shownDraft } from './manager.ts'
import './bookmark-manager.css'

/** All bookmarks, and the selected one to change it or to connect with it. */
export function BookmarkManagerDialog({ target, onClose }: DialogProps<ManagerTarget>) {
  const t = useT()
  const { beginManager, saveEditedBookmark } = useClientStore.getState()
  // Runs before the browser paints, so the form doesn't show the earlier selection for a moment
  // when the dialog opens on a certain bookmark.
  useLayoutEffect(() => beginManager(target), [beginManager, target])
  // Judges the trimmed draft as the form shows it, so a name or an address of spaces alone can't
  // be saved.
  const canSave = useClientStore((state) => {
    const { label, address } = shownDraft(state)
    return label.trim() !== '' && address.trim() !== ''
  })

  return (
    <ModalDialog
      title={t('menu.bookmarks')}
      icon="client-bookmark_manager"
      width={880}
      buttons={<BookmarkButtons onClose={onClose} />}
      hasCancel={false}
      act={t('common.save')}
      canConfirm={canSave}
      onConfirm={async () => {
        await saveEditedBookmark()
        // The dialog stays open after a save, showing the bookmark as it was kept.
        return false
      }}
      onClose={onClose}
    >
      <div className="bookmark-manager">
        <BookmarkList />
        <BookmarkForm />
      </div>
    </ModalDialog>
  )
}

function BookmarkButtons({ onClose }: { onClose(): void }) {
  const t = useT()
  // Undefined for a new bookmark, which has to be saved before it can be connected with; a hint
  // takes the place of the two connect buttons.
  const bookmark = useClientStore(selectedBookmark)
  // Else there is only the new one, which nobody has begun.
  const canDelete = useClientStore((state) => state.bookmarks.length > 0)
  // Holds back connecting in this tab only. A new tab can be opened while this one is still
  // connecting.
  const isConnecting = useClientStore((state) => state.connectionState === 'connecting')
  const hasAddress = useClientStore((state) => shownDraft(state).address.trim() !== '')
  const { connectSelectedBookmark, deleteSelectedBookmark } = useClientStore.getState()
  async function connect(newTab: boolean) {
    try {
      // If this rejects, `onClose` is skipped and people keep the form in front of them to correct
      // it.
      await connectSelectedBookmark({ newTab })
      onClose()
    } catch {
      // Why it failed stands in the event log.
    }
  }

  return (
    <>
      <div className="bookmark-connect">
        {bookmark ? (
          <>
            <button type="button" disabled={isConnecting || !hasAddress} onClick={() => connect(false)}>
              {t('common.connect')}
            </button>
            <button
              type="button"
              disabled={!hasAddress}
              title={t('bookmarks.connectNewTabTitle')}
              onClick={() => connect(true)}
            >
              {t('bookmarks.newTab')}
            </button>
          </>
        ) : (
          <span className="muted">{t('bookmarks.newFavoriteHint')}</span>
        )}
      </div>
      <button
        type="button"
        disabled={!canDelete}
        // The next bookmark is selected at once: a double click counts once.
        onClick={({ detail }) => detail <= 1 && deleteSelectedBookmark()}
      >
        {t('common.delete')}
      </button>
      <button type="button" onClick={onClose}>
        {t('common.close')}
      </button>
    </>
  )
}
