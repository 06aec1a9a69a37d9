import type { QueryLoginCredentials } from '@brondal/shared/query-logins/records.ts'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import { CopyField } from '../text-input/CopyField.tsx'

/** Shows the password of a new login, for the only time. */
export function CredentialsDialog({
  username,
  password,
  onClose,
}: QueryLoginCredentials & { onClose(): void }) {
  const t = useT()
  function tellCopied(isCopied: boolean) {
    const { pushLocalEvent } = useClientStore.getState()
    if (isCopied) pushLocalEvent(t('queryManage.copied'))
    else pushLocalEvent(t('clientDb.copyFailed'), 'error')
  }
  return (
    <ModalDialog
      title={t('queryManage.credentialsTitle')}
      icon="client-server_query"
      act={t('common.close')}
      hasCancel={false}
      onClose={onClose}
    >
      <p>{t('queryManage.credentialsHint')}</p>
      <CopyField label={t('queryManage.usernameLabel')} text={username} onCopy={tellCopied} />
      <CopyField label={t('queryManage.passwordLabel')} text={password} onCopy={tellCopied} />
    </ModalDialog>
  )
}
