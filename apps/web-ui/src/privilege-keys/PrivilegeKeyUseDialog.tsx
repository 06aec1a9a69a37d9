import { isPrivilegeKeyInvalidError } from '@brondal/shared/errors/error-codes.ts'
import { useRef, useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore, useShownTab } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'

/** Asks for a privilege key, and uses it. */
export function PrivilegeKeyUseDialog({ onClose }: DialogProps<true>) {
  const t = useT()
  const { ask } = useShownTab()
  const field = useRef<HTMLInputElement>(null)
  const [typed, setTyped] = useState('')

  async function use() {
    const token = typed.trim()
    if (!token) throw new Error(t('privilegeKey.enterPrompt'))
    try {
      await ask('connection.usePrivilegeKey', { token })
    } catch (error) {
      // The next try replaces it.
      field.current?.select()
      throw isPrivilegeKeyInvalidError(error) ? new Error(t('privilegeKey.invalid')) : error
    }
    useClientStore.getState().showToast(t('privilegeKey.used'))
  }

  return (
    <ModalDialog
      title={t('privilegeKey.title')}
      icon="client-permission_server_groups"
      act={t('common.ok')}
      onConfirm={use}
      onClose={onClose}
    >
      <label className="field">
        {t('privilegeKey.enterLabel')}
        <input
          ref={field}
          value={typed}
          autoComplete="off"
          spellCheck={false}
          onChange={(event) => setTyped(event.target.value)}
        />
      </label>
    </ModalDialog>
  )
}
