import type { PermissionGroup } from '@brondal/shared/permissions/records.ts'
import { useState } from 'react'
import { ModalDialog } from '../../dialogs/ModalDialog.tsx'
import { useT } from '../../i18n/I18nProvider.tsx'

/** Gives another group the permissions of the chosen one, in place of its own. */
export function CopyPermissionsDialog({
  source,
  others,
  onCopy,
  onClose,
}: {
  source: PermissionGroup
  others: PermissionGroup[]
  onCopy(targetGroupId: number): Promise<unknown>
  onClose(): void
}) {
  const t = useT()
  const [chosen, setChosen] = useState(others[0]?.id)
  return (
    <ModalDialog
      title={t('permissions.copyTitle')}
      icon="client-group_permission_copy"
      act={t('common.copy')}
      canConfirm={chosen !== undefined}
      onConfirm={() => onCopy(chosen!)}
      onClose={onClose}
    >
      <p>{source.name} →</p>
      <label className="field">
        {t('permissions.targetGroup')}
        <select value={chosen} onChange={({ target }) => setChosen(Number(target.value))}>
          {others.map(({ id, name }) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </select>
      </label>
    </ModalDialog>
  )
}
