import { errorText } from '@brondal/shared/errors/error-text.ts'
import { type ReactNode, useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { MessagePresetPicker } from '../message-presets/MessagePresetPicker.tsx'

const MAX_REASON_LENGTH = 255

/** Asks for the reason of what is about to be done to somebody. A refusal stands in the dialog, for another try. */
export function ReasonDialog({
  texts,
  icon,
  category,
  children,
  onConfirm,
  onCancel,
}: {
  texts: { title: string; lead: string; reasonLabel: string; confirm: string; failed: string }
  icon: string
  category: 'kick' | 'ban'
  /** More fields, below the reason. */
  children?: ReactNode
  onConfirm(reason: string): Promise<void>
  onCancel(): void
}) {
  const t = useT()
  const [reason, setReason] = useState('')
  const [error, setError] = useState('')
  const [isBusy, setBusy] = useState(false)

  async function confirm() {
    setBusy(true)
    setError('')
    try {
      await onConfirm(reason)
    } catch (failure) {
      setError(errorText(failure) || texts.failed)
    }
    setBusy(false)
  }

  return (
    <ModalDialog
      title={texts.title}
      icon={icon}
      width={480}
      busy={isBusy}
      onCancel={onCancel}
      onConfirm={confirm}
      buttons={
        <>
          <button type="button" disabled={isBusy} onClick={onCancel}>
            {t('common.cancel')}
          </button>
          <button type="submit" className="primary danger" disabled={isBusy}>
            {isBusy ? '…' : texts.confirm}
          </button>
        </>
      }
    >
      <p>{texts.lead}</p>
      <label className="field">
        {texts.reasonLabel}
        <input
          value={reason}
          maxLength={MAX_REASON_LENGTH}
          placeholder={t('moderation.optionalPlaceholder')}
          autoComplete="off"
          // Disabled, it would lose the focus.
          readOnly={isBusy}
          onChange={({ target }) => setReason(target.value)}
        />
      </label>
      <MessagePresetPicker category={category} disabled={isBusy} onPick={setReason} />
      {children}
      {error && (
        <p className="error" role="alert">
          {error}
        </p>
      )}
    </ModalDialog>
  )
}
