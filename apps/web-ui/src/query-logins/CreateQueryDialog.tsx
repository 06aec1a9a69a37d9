import { useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'

const SHORTEST_NAME = 3
const LONGEST_NAME = 64

/** Asks for the name of a new login. The server makes up its password. */
export function CreateQueryDialog({
  onCreate,
  onClose,
}: {
  onCreate(username: string): Promise<void>
  onClose(): void
}) {
  const t = useT()
  const [typed, setTyped] = useState('')
  const [hint, setHint] = useState('')
  const username = typed.trim()
  const isTooShort = username.length < SHORTEST_NAME
  return (
    <ModalDialog
      title={t('queryManage.createTitle')}
      icon="client-server_query"
      act={t('queryManage.create')}
      canConfirm={!isTooShort}
      onConfirm={() => onCreate(username)}
      onClose={onClose}
    >
      <p>{t('queryManage.createHint')}</p>
      <label className="field">
        {t('queryManage.usernameLabel')}
        <input
          value={typed}
          maxLength={LONGEST_NAME}
          placeholder={t('queryManage.usernamePrompt')}
          autoComplete="off"
          onChange={({ target }) => {
            setTyped(target.value)
            setHint('')
          }}
          onKeyDown={({ key }) => {
            if (key === 'Enter' && isTooShort) setHint(t('queryManage.invalidUsername'))
          }}
        />
      </label>
      <ErrorMessage>{hint}</ErrorMessage>
    </ModalDialog>
  )
}
