import { useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { clientIdToReach } from '../moderation/current-client-id.ts'
import { showOsNotification } from '../notifications/notify.ts'
import { useShownTab } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'

export type PokeSendTarget = { clientId: number; uniqueId?: string; nickname: string }

/** A few words to somebody who is sure to see them, or none. */
export function PokeSendDialog({ target, onClose }: DialogProps<PokeSendTarget>) {
  const t = useT()
  const { ask } = useShownTab()
  const { nickname } = target
  const [message, setMessage] = useState('')

  async function poke() {
    await ask('connection.pokeClient', { clientId: clientIdToReach(target), message })
    showOsNotification(t('context.user.poke'), `${nickname}: ${message}`, 'poke-sent')
  }

  return (
    <ModalDialog
      title={`${t('context.user.poke')}: ${nickname}`}
      icon="client-poke"
      width={420}
      act={t('common.ok')}
      onConfirm={poke}
      onClose={onClose}
    >
      <label className="field">
        {t('poke.reasonLabel')}
        <input value={message} autoComplete="off" onChange={({ target }) => setMessage(target.value)} />
      </label>
    </ModalDialog>
  )
}
