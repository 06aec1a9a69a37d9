/*
 * Takes the address of a song and has the server add it to the bot whose id the dialog was opened
 * with. The trimmed text decides whether the dialog can be confirmed and is also what gets sent,
 * so spaces alone count as empty.
 */
import { useState } from 'react'
import { ModalDialog } from '../../dialogs/ModalDialog.tsx'
import { useT } from '../../i18n/I18nProvider.tsx'
import { useClientStore, useShownTab } from '../../store/client-store.ts'
import type { DialogProps } from '../../store/subject.ts'

export function AddSongDialog({ target, onClose }: DialogProps<{ id: string }>) {
  const t = useT()
  const { ask } = useShownTab()
  const [typed, setTyped] = useState('')
  const url = typed.trim()

  async function add() {
    await ask('musicBots.addSong', { botId: target.id, url })
    // Reached once the server has accepted the song; a refusal rejects the await above, and
    // nothing is refreshed.
    useClientStore.getState().refreshBot()
  }

  return (
    <ModalDialog
      title={t('duradAro.addSongTitle')}
      icon="client-music"
      width={460}
      act={t('common.ok')}
      canConfirm={url !== ''}
      onConfirm={add}
      onClose={onClose}
    >
      <label className="field">
        {t('duradAro.addSongDescription')}
        <input
          value={typed}
          placeholder="https://"
          spellCheck={false}
          autoComplete="off"
          onChange={(event) => setTyped(event.target.value)}
        />
      </label>
    </ModalDialog>
  )
}
