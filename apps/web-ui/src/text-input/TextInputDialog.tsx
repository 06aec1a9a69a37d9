import { useRef, useState, useSyncExternalStore } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { copyText } from './copy-text.ts'
import { onPendingTextInput, pendingTextInput, settleTextInput, type TextInputRequest } from './request.ts'

/** Draws what `requestTextInput` asks for, once in every window. */
export function TextInputDialogHost() {
  const pending = useSyncExternalStore(onPendingTextInput, pendingTextInput)
  if (!pending) return null
  const { id, request } = pending
  return (
    <TextInputDialog
      key={id}
      {...request}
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
  const [copyFailed, setCopyFailed] = useState(false)
  const field = useRef<HTMLInputElement>(null)
  const allowed = readOnly || allowEmpty || text.trim() !== ''

  async function confirm() {
    if (!allowed) return
    if (!readOnly || (await copyText(text, field.current))) onSubmit(text)
    else setCopyFailed(true)
  }

  return (
    <ModalDialog
      title={title}
      icon={icon}
      onCancel={onCancel}
      onConfirm={confirm}
      buttons={
        <>
          <button type="button" onClick={onCancel}>
            {t(readOnly ? 'common.close' : 'common.cancel')}
          </button>
          <button type="submit" className="primary" disabled={!allowed}>
            {submitLabel ?? t(readOnly ? 'common.copy' : 'common.ok')}
          </button>
        </>
      }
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
      {copyFailed && (
        <p className="error" role="alert">
          {t('textInput.copyFailed')}
        </p>
      )}
    </ModalDialog>
  )
}
