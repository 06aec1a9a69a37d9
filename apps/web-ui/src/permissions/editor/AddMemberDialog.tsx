import { useState } from 'react'
import { ModalDialog } from '../../dialogs/ModalDialog.tsx'
import { useT } from '../../i18n/I18nProvider.tsx'
import { positiveInteger } from '../../store/walk-tree.ts'

/** Asks whom to put into a group. They need not be online. */
export function AddMemberDialog({
  onAdd,
  onClose,
}: {
  /** Gets one of the two. */
  onAdd(member: { clientDatabaseId?: number; uniqueId?: string }): Promise<unknown>
  onClose(): void
}) {
  const t = useT()
  const [databaseId, setDatabaseId] = useState('')
  const [uniqueId, setUniqueId] = useState('')

  function add() {
    const clientDatabaseId = positiveInteger(databaseId.trim()) ?? undefined
    return onAdd(clientDatabaseId ? { clientDatabaseId } : { uniqueId: uniqueId.trim() || undefined })
  }

  return (
    <ModalDialog
      title={t('permissions.addMemberTitle')}
      icon="client-group_add"
      act={t('permissions.addMember')}
      canConfirm={(databaseId + uniqueId).trim() !== ''}
      onConfirm={add}
      onClose={onClose}
    >
      <p className="muted">{t('permissions.addMemberHint')}</p>
      <label className="field">
        {t('permissions.field.clientDbId')}
        <input
          inputMode="numeric"
          placeholder={t('permissions.clientDbIdPlaceholder')}
          value={databaseId}
          onChange={({ target }) => setDatabaseId(target.value)}
        />
      </label>
      <p className="muted">{t('common.or')}</p>
      <label className="field">
        {t('permissions.uniqueId')}
        <input
          placeholder={t('permissions.identityUidPlaceholder')}
          value={uniqueId}
          onChange={({ target }) => setUniqueId(target.value)}
        />
      </label>
    </ModalDialog>
  )
}
