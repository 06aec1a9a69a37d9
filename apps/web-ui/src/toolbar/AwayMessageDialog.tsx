import { useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { choose } from '../menu-bar/menu.ts'
import { MessagePresetPicker } from '../message-presets/MessagePresetPicker.tsx'
import { readStored } from '../storage/stored.ts'
import { useClientStore } from '../store/client-store.ts'

/** Asks what others read while people are away, on the shown server or on all. */
export function AwayMessageDialog({ all, onClose }: { all: boolean; onClose(): void }) {
  const t = useT()
  const [message, setMessage] = useState(() => {
    const { away } = useClientStore.getState()
    return typeof away === 'string' ? away : (readStored('brondal.client.awayMessage') ?? '')
  })

  function confirm() {
    onClose()
    choose(() => useClientStore.getState().setAway(message.trim() || true, { all }))
  }

  return (
    <ModalDialog
      title={t('away.messageTitle')}
      icon="client-away"
      onCancel={onClose}
      onConfirm={confirm}
      buttons={
        <>
          <button type="button" onClick={onClose}>
            {t('common.cancel')}
          </button>
          <button type="submit" className="primary">
            {t('common.ok')}
          </button>
        </>
      }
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
