import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { isPlaceholderNickname } from '../identity/nickname.ts'

type NicknamePrompt = {
  initialNickname?: string
  /** People cannot leave without a nickname. */
  required?: boolean
  /** Closes the prompt when it is done. A failure is shown, and people can try again. */
  onConfirm(nickname: string): Promise<void>
  onCancel?(): void
}

export function NicknamePromptDialog({ open, ...prompt }: NicknamePrompt & { open: boolean }) {
  return open && <NicknamePromptForm key={prompt.initialNickname} {...prompt} />
}

function NicknamePromptForm({ initialNickname = '', required = false, onConfirm, onCancel }: NicknamePrompt) {
  const t = useT()
  const [nickname, setNickname] = useState(isPlaceholderNickname(initialNickname) ? '' : initialNickname)
  const [error, setError] = useState('')
  const [isBusy, setBusy] = useState(false)

  async function confirm() {
    if (isPlaceholderNickname(nickname)) return setError(t('nicknamePrompt.errorRequired'))
    setBusy(true)
    setError('')
    try {
      await onConfirm(nickname.trim())
    } catch (failure) {
      setError(errorText(failure))
      setBusy(false)
    }
  }

  return (
    <ModalDialog
      title={t('nicknamePrompt.title')}
      icon="client-change_nickname"
      busy={isBusy}
      onConfirm={confirm}
      onCancel={required ? undefined : onCancel}
      buttons={
        <>
          {!required && (
            <button type="button" disabled={isBusy} onClick={onCancel}>
              {t('common.cancel')}
            </button>
          )}
          <button type="submit" className="primary" disabled={isBusy || !nickname.trim()}>
            {t(isBusy ? 'nicknamePrompt.saving' : 'nicknamePrompt.save')}
          </button>
        </>
      }
    >
      <p>{t('nicknamePrompt.description')}</p>
      <label className="field">
        {t('nicknamePrompt.nickname')}
        <input
          value={nickname}
          placeholder={t('nicknamePrompt.placeholder')}
          maxLength={30}
          autoComplete="off"
          spellCheck={false}
          onChange={(event) => setNickname(event.target.value)}
        />
      </label>
      {error && (
        <p className="error" role="alert">
          {error}
        </p>
      )}
    </ModalDialog>
  )
}
