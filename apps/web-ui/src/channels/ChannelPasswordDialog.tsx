import { useRef, useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { holdLetters } from '../keyboard/early-letters.ts'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { useClientStore } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'

export type ChannelPasswordRequest = { channelId: string; channelName: string }

/** Asks for the password of a channel that people want to enter. */
export function ChannelPasswordDialog({ target, onClose }: DialogProps<ChannelPasswordRequest>) {
  const t = useT()
  const error = useClientStore((state) => state.channelPasswordError)
  const [password, setPassword] = useState('')
  const field = useRef<HTMLInputElement>(null)

  async function join() {
    const release = holdLetters()
    // It closes the dialog itself, or tells a refusal by the error above.
    await useClientStore.getState().joinChannel(target.channelId, password)
    // A wrong password is typed anew, and people may have begun already.
    field.current?.select()
    release()
    return false
  }

  return (
    <ModalDialog
      title={t('channelPassword.title')}
      icon="client-channel_private"
      act={t('channelPassword.join')}
      canConfirm={password !== ''}
      onConfirm={join}
      onClose={onClose}
    >
      <label className="field">
        {t('channelPassword.prompt', { channel: target.channelName })}
        <input
          ref={field}
          type="password"
          value={password}
          autoComplete="off"
          onChange={({ target }) => setPassword(target.value)}
        />
      </label>
      <ErrorMessage>{error}</ErrorMessage>
    </ModalDialog>
  )
}
