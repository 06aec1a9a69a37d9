/*
 * Asks for a nickname in a modal dialog. The outer component mounts the form only while the dialog
 * is open, so text from an earlier question is gone when the next one opens. The form holds the
 * text and hands it on trimmed.
 */
import { useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { isPlaceholderNickname } from './nickname.ts'

type NicknamePrompt = {
  initialNickname?: string
  /** People cannot leave without a nickname. */
  required?: boolean
  /** A failure is shown, and people can try again. */
  onConfirm(nickname: string): Promise<void>
  onCancel?(): void
}

export function NicknamePromptDialog({ open, ...prompt }: NicknamePrompt & { open: boolean }) {
  return open && <NicknamePromptForm key={prompt.initialNickname} {...prompt} />
}

function NicknamePromptForm({ initialNickname = '', required = false, onConfirm, onCancel }: NicknamePrompt) {
  const t = useT()
  // A name that nobody chose, such as "New identity", starts as a blank field, while "Ada" stays
  // there to be edited.
  const [nickname, setNickname] = useState(isPlaceholderNickname(initialNickname) ? '' : initialNickname)

  async function confirm() {
    // canConfirm rules out blank text only. A placeholder that somebody types gets as far as here
    // and is refused with a message.
    if (isPlaceholderNickname(nickname)) throw new Error(t('nicknamePrompt.errorRequired'))
    await onConfirm(nickname.trim())
    return false
  }

  return (
    <ModalDialog
      title={t('nicknamePrompt.title')}
      icon="client-change_nickname"
      act={t('nicknamePrompt.save')}
      canConfirm={nickname.trim() !== ''}
      canClose={!required}
      onConfirm={confirm}
      onClose={() => onCancel?.()}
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
    </ModalDialog>
  )
}
