import { Notice } from '../dialogs/Notice.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'

/** A server without an administrator: whoever has the key of its first start can become one. */
export type PrivilegeKeyPrompt = { connectionId: string; serverName: string }

/** It comes while people begin to write in the chat, so it takes the keyboard only from whoever has the key. */
export function PrivilegeKeyPromptDialog({ onClose }: DialogProps<PrivilegeKeyPrompt>) {
  const t = useT()

  function enterKey() {
    onClose()
    useClientStore.getState().openDialog('privilegeKeyUseOpen', true)
  }

  return (
    <Notice
      title={t('privilegeKey.title')}
      buttons={
        <button type="button" onClick={enterKey}>
          {t('menu.permissions.usePrivilegeKey')}
        </button>
      }
      onClose={onClose}
    >
      <p>{t('privilegeKey.freshServerHint')}</p>
    </Notice>
  )
}
