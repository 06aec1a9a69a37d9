import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useEffect, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { SettingsGroup, SettingsRow } from '../controls/controls.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { PresetEditor } from './PresetEditor.tsx'
import { MAX_MESSAGE_LENGTH } from './preset.ts'

export function MessagesSettings() {
  const t = useT()
  return (
    <>
      <QuitMessageGroup />
      <SettingsGroup
        title={t('settings.messages.presetsTitle')}
        description={t('settings.messages.presetsDescription')}
      >
        <PresetEditor />
      </SettingsGroup>
    </>
  )
}

/** What people leave their servers with. The main process keeps it, from the first letter on. */
function QuitMessageGroup() {
  const t = useT()
  const [message, setMessage] = useState<string>()
  const [error, setError] = useState('')
  const showError = (failure: unknown) => setError(errorText(failure))

  useEffect(() => {
    brondalInvoke('connection.getQuitMessage').then(
      // Whoever has begun to type goes on with that.
      ({ message }) => setMessage((typed) => typed ?? message),
      showError,
    )
  }, [])

  function keep(typed: string) {
    setMessage(typed)
    brondalInvoke('connection.setQuitMessage', { message: typed }).then(() => setError(''), showError)
  }

  return (
    <SettingsGroup
      title={t('settings.messages.disconnectTitle')}
      description={t('settings.messages.disconnectDescription')}
      error={error}
    >
      <SettingsRow
        label={t('settings.application.quitMessage')}
        hint={t('settings.application.quitMessageHint')}
      >
        {(names) => (
          <input
            {...names}
            maxLength={MAX_MESSAGE_LENGTH}
            placeholder={t('settings.application.quitMessagePlaceholder')}
            value={message ?? ''}
            onChange={({ target }) => keep(target.value)}
          />
        )}
      </SettingsRow>
    </SettingsGroup>
  )
}
