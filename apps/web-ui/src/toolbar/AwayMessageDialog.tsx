/*
 * Draws a dialog with one text field and a list of presets. Both write to the same local state, so
 * a picked preset replaces the typed text and can still be edited. The store hears of it only on
 * confirming.
 */
import { useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { MessagePresetPicker } from '../message-presets/MessagePresetPicker.tsx'
import { readSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'

/** Asks what others read while people are away, on the shown server or on all. */
export function AwayMessageDialog({ all, onClose }: { all: boolean; onClose(): void }) {
  const t = useT()
  // Runs once, when the dialog opens. An `away` that is no string carries no text, so the saved
  // setting fills the field instead.
  const [message, setMessage] = useState(() => {
    const { away } = useClientStore.getState()
    return typeof away === 'string' ? away : readSetting('brondal.client.awayMessage')
  })

  // A blank message is confirmed as `true`: away, without a text.
  return (
    <ModalDialog
      title={t('away.messageTitle')}
      icon="client-away"
      act={t('common.ok')}
      onConfirm={() => useClientStore.getState().setAway(message.trim() || true, { all })}
      onClose={onClose}
    >
      <label className="field">
        {t('away.messagePrompt')}
        <input
          value={message}
          placeholder={t('away.messagePlaceholder')}
          onChange={(event) => setMessage(event.target.value)}
        />
      </label>
      <MessagePresetPicker category="away" variant="list" onPick={setMessage} />
    </ModalDialog>
  )
}
