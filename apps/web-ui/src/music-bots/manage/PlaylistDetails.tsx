/*
 * Edits the title and description of one playlist, or deletes it. Both texts are read on mount
 * into a draft that the fields then change. Saving and deleting go through `whileBusy`, which
 * locks the fields and buttons, sends the request and then waits for the parent to read its list
 * again.
 */
import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { PlaylistEntry } from '@brondal/shared/music-bots/records.ts'
import { useEffect, useState } from 'react'
import { useT } from '../../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../../page/ErrorMessage.tsx'
import { useShownTab } from '../../store/client-store.ts'
import { confirmOnActiveTab } from '../../text-input/tab-prompt.ts'

type Texts = { title: string; description: string }

/** The name of a playlist, and what it is for. Nothing can be saved before the server has told both. */
export function PlaylistDetails({
  playlist,
  onChanged,
}: {
  playlist: PlaylistEntry
  /**
   * Awaited after a request has succeeded; if it rejects, the error is shown like one of the
   * request itself.
   */
  onChanged(): Promise<void>
}) {
  const t = useT()
  const { ask } = useShownTab()
  const { id: playlistId, title: listedTitle } = playlist
  // Stays undefined when the read fails. The fields and the save button then remain disabled,
  // while deleting is still possible.
  const [texts, setTexts] = useState<Texts>()
  const [isBusy, setBusy] = useState(false)
  const [error, setError] = useState('')
  // The listed title and an empty description stand in until the answer is there. They can't be
  // saved over the real texts, because saving needs `texts`.
  const { title, description } = texts ?? { title: listedTitle, description: '' }

  // What people type stays when the list is read again.
  useEffect(() => {
    // Turned off by the cleanup, so an answer that arrives after the details have gone is dropped.
    let isCurrent = true
    ask('musicBots.getPlaylistInfo', { playlistId }).then(
      ({ playlist_title = listedTitle, playlist_description = '' }) =>
        isCurrent && setTexts({ title: playlist_title, description: playlist_description }),
      (failure) => isCurrent && setError(errorText(failure)),
    )
    return () => {
      isCurrent = false
    }
  }, [ask, playlistId])

  async function whileBusy(act: () => Promise<unknown>) {
    setBusy(true)
    setError('')
    try {
      await act()
      // Skipped when the request fails: the list hasn't changed then, and the draft stays for
      // another try.
      await onChanged()
    } catch (failure) {
      setError(errorText(failure))
    }
    setBusy(false)
  }

  // The title is sent trimmed, the description just as it was typed.
  const save = () =>
    whileBusy(() => ask('musicBots.editPlaylist', { playlistId, title: title.trim(), description }))

  async function remove() {
    const isMeant = await confirmOnActiveTab({
      question: t('duradAro.deletePlaylistConfirm'),
      act: t('common.delete'),
    })
    // Busy begins after the question has been answered, so saying no leaves everything as it was.
    if (isMeant) await whileBusy(() => ask('musicBots.deletePlaylist', { playlistId }))
  }

  return (
    <div className="playlist-details">
      <label className="field">
        {t('duradAro.playlistTitle')}
        <input
          maxLength={128}
          disabled={!texts}
          readOnly={isBusy}
          value={title}
          onChange={({ target }) => setTexts({ title: target.value, description })}
        />
      </label>
      <label className="field">
        {t('duradAro.playlistDescription')}
        <textarea
          maxLength={1024}
          rows={5}
          disabled={!texts}
          readOnly={isBusy}
          value={description}
          onChange={({ target }) => setTexts({ title, description: target.value })}
        />
      </label>
      <ErrorMessage>{error}</ErrorMessage>
      <footer>
        <button type="button" disabled={isBusy} onClick={remove}>
          {t('common.delete')}
        </button>
        <button
          type="button"
          className="primary"
          disabled={isBusy || !texts || title.trim() === ''}
          onClick={save}
        >
          {t('common.save')}
        </button>
      </footer>
    </div>
  )
}
