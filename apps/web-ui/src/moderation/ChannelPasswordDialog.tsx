import { useEffect, useRef, useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import type { ChannelPasswordRequest } from '../store/state.ts'

/** Asks for the password of a channel that people want to enter. */
export function ChannelPasswordDialog() {
  const request = useClientStore((state) => state.channelPasswordRequest)
  // A password typed for one channel is not offered to the next.
  return request && <PasswordForm key={request.channelId} request={request} />
}

function PasswordForm({ request }: { request: ChannelPasswordRequest }) {
  const t = useT()
  const error = useClientStore((state) => state.channelPasswordError)
  const { joinChannel, clearChannelPasswordRequest } = useClientStore.getState()
  const [password, setPassword] = useState('')
  const [isJoining, setJoining] = useState(false)
  const field = useRef<HTMLInputElement>(null)

  useEffect(() => {
    // A wrong password is mostly typed anew.
    if (error && !isJoining) field.current!.select()
  }, [error, isJoining])

  async function join() {
    setJoining(true)
    // It tells a refusal by the error above.
    await joinChannel(request.channelId, password)
    setJoining(false)
  }

  return (
    <ModalDialog
      title={t('channelPassword.title')}
      icon="client-channel_private"
      busy={isJoining}
      onCancel={clearChannelPasswordRequest}
      onConfirm={join}
      buttons={
        <>
          <button type="button" disabled={isJoining} onClick={clearChannelPasswordRequest}>
            {t('common.cancel')}
          </button>
          <button type="submit" className="primary" disabled={isJoining || !password}>
            {t('channelPassword.join')}
          </button>
        </>
      }
    >
      <label className="field">
        {t('channelPassword.prompt', { channel: request.channelName })}
        <input
          ref={field}
          type="password"
          value={password}
          autoComplete="off"
          // Disabled, it would lose the focus.
          readOnly={isJoining}
          onChange={({ target }) => setPassword(target.value)}
        />
      </label>
      {error && !isJoining && (
        <p className="error" role="alert">
          {error}
        </p>
      )}
    </ModalDialog>
  )
}
