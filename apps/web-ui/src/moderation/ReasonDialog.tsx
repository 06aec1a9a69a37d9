import { errorText } from '@brondal/shared/errors/error-text.ts'
import { type ReactNode, useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { MessagePresetPicker } from '../message-presets/MessagePresetPicker.tsx'
import { useClientStore } from '../store/client-store.ts'

const MAX_REASON_LENGTH = 255

/** Asks for the reason of what is about to be done to somebody. */
export function ReasonDialog({
  title,
  lead,
  reasonLabel,
  act,
  icon,
  category,
  children,
  onConfirm,
  onClose,
}: {
  title: string
  lead: string
  reasonLabel: string
  act: string
  icon: string
  category: 'kick' | 'ban'
  /** More fields, below the reason. */
  children?: ReactNode
  onConfirm(reason: string): Promise<void>
  onClose(): void
}) {
  const t = useT()
  const [reason, setReason] = useState('')

  /** A refusal stands in the event log as well. */
  async function confirm() {
    try {
      // A preset may be longer than what the server takes.
      await onConfirm(reason.slice(0, MAX_REASON_LENGTH))
    } catch (error) {
      useClientStore.getState().pushLocalEvent(errorText(error), 'error')
      throw error
    }
  }

  return (
    <ModalDialog
      title={title}
      icon={icon}
      width={500}
      act={act}
      isDangerous
      onConfirm={confirm}
      onClose={onClose}
    >
      <p>{lead}</p>
      <label className="field">
        {reasonLabel}
        <input
          value={reason}
          maxLength={MAX_REASON_LENGTH}
          placeholder={t('moderation.optionalPlaceholder')}
          autoComplete="off"
          onChange={({ target }) => setReason(target.value)}
        />
      </label>
      <MessagePresetPicker category={category} onPick={setReason} />
      {children}
    </ModalDialog>
  )
}
