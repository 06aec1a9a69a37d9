import { useRef, useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { copyText } from './copy-text.ts'
import { settleTextInput, type TextInputRequest, usePendingTextInput } from './request.ts'

/** Draws what `requestTextInput` asks for, once in every window. */
export function TextInputDialogHost() {
  const pending = usePendingTextInput()
  if (!pending) return null
  const { id, asked } = pending
  return (
    <TextInputDialog
      key={id}
      {...asked}
      onSubmit={(text) => settleTextInput(id, text)}
      onCancel={() => settleTextInput(id, null)}
    />
  )
}

export function TextInputDialog({
  title,
  label,
  initialValue = '',
  message,
  icon,
  type = 'text',
  maxLength,
  allowEmpty = false,
  readOnly = false,
  submitLabel,
  onSubmit,
  onCancel,
}: Omit<TextInputRequest, 'signal'> & { onSubmit(text: string): void; onCancel(): void }) {
  const t = useT()
  const [text, setText] = useState(initialValue)
  const field = useRef<HTMLInputElement>(null)

  async function confirm() {
    if (readOnly && !(await copyText(text, field.current))) throw new Error(t('textInput.copyFailed'))
    onSubmit(text)
  }

  return (
    <ModalDialog
      title={title}
      icon={icon}
      act={submitLabel ?? t(readOnly ? 'common.copy' : 'common.ok')}
      canConfirm={readOnly || allowEmpty || text.trim() !== ''}
      hasCancel={!readOnly}
      buttons={
        readOnly && (
          <button type="button" onClick={onCancel}>
            {t('common.close')}
          </button>
        )
      }
      onConfirm={confirm}
      onClose={onCancel}
    >
      {message && <p>{message}</p>}
      <label className="field">
        {label}
        <input
          ref={field}
          type={type}
          value={text}
          maxLength={maxLength}
          readOnly={readOnly}
          autoComplete="off"
          spellCheck={false}
          onChange={(event) => setText(event.target.value)}
        />
      </label>
      {readOnly && <p className="muted">{t('textInput.copyManually')}</p>}
    </ModalDialog>
  )
}
