import { useState } from 'react'
import { SmallWindow } from '../../dialogs/SmallWindow.tsx'
import { useT } from '../../i18n/I18nProvider.tsx'
import { routeParameters } from '../../page/window-route.ts'
import { useShownTab } from '../../store/client-store.ts'
import { positiveInteger } from '../../store/walk-tree.ts'
import { readGroupTarget } from './PermissionGroupCreateDialog.tsx'

export function PermissionGroupRenameDialog() {
  const t = useT()
  const { ask } = useShownTab()
  const [name, setName] = useState(() => routeParameters().get('name') ?? '')

  async function rename() {
    const groupId = positiveInteger(routeParameters().get('groupId'))
    if (!name.trim()) throw new Error(t('permissionGroup.nameRequired'))
    if (!groupId) throw new Error(t('permissionGroup.groupIdMissing'))
    await ask('permissions.renameGroup', { target: readGroupTarget(), groupId, name: name.trim() })
  }

  return (
    <SmallWindow title={t('permissionGroup.renameTitle')} act={t('common.rename')} onConfirm={rename}>
      <label className="field">
        {t('permissionGroup.newName')}
        <input
          // biome-ignore lint/a11y/noAutofocus: the window has just opened for this.
          autoFocus
          value={name}
          onFocus={({ target }) => target.select()}
          onChange={({ target }) => setName(target.value)}
        />
      </label>
    </SmallWindow>
  )
}
