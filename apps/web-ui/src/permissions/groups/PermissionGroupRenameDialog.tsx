import { useState } from 'react'
import { routeParameters } from '../../app/window-route.ts'
import { positiveInteger } from '../../channel-tree/walk.ts'
import { useT } from '../../i18n/I18nProvider.tsx'
import { useShownTab } from '../../store/client-store.ts'
import { GroupWindow } from './GroupWindow.tsx'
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
    <GroupWindow title={t('permissionGroup.renameTitle')} act={t('common.rename')} onConfirm={rename}>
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
    </GroupWindow>
  )
}
