import type { PermissionGroup } from '@brondal/shared/permissions/records.ts'
import { useEffect, useState } from 'react'
import { SmallWindow } from '../../dialogs/SmallWindow.tsx'
import { useT } from '../../i18n/I18nProvider.tsx'
import { routeParameters } from '../../page/window-route.ts'
import { useShownTab } from '../../store/client-store.ts'

const NORMAL = 1
const TYPES = [
  { type: NORMAL, label: 'permissionGroup.type.normal' },
  { type: 0, label: 'permissionGroup.type.template' },
  { type: 2, label: 'permissionGroup.type.query' },
] as const

/** Makes a group, empty or with the permissions of another one. */
export function PermissionGroupCreateDialog() {
  const t = useT()
  const { ask } = useShownTab()
  const target = readGroupTarget()
  const [name, setName] = useState('')
  const [type, setType] = useState(NORMAL)
  const [templateGroupId, setTemplateGroupId] = useState(0)
  const [groups, setGroups] = useState<PermissionGroup[]>([])

  useEffect(() => {
    // Without the list people can still make an empty group.
    ask('permissions.listGroups', { target, live: true }).then(setGroups, () => {})
  }, [ask, target])

  async function create() {
    if (!name.trim()) throw new Error(t('permissionGroup.nameRequired'))
    const template = templateGroupId > 0 ? { templateGroupId } : undefined
    await ask('permissions.createGroup', { target, name: name.trim(), type, ...template })
  }

  return (
    <SmallWindow title={t('permissionGroup.createTitle')} act={t('common.create')} onConfirm={create}>
      <label className="field">
        {t('common.name')}
        {/* biome-ignore lint/a11y/noAutofocus: the window has just opened to be filled in. */}
        <input autoFocus value={name} onChange={({ target }) => setName(target.value)} />
      </label>
      <label className="field">
        {t('common.type')}
        <select value={type} onChange={({ target }) => setType(Number(target.value))}>
          {TYPES.map(({ type, label }) => (
            <option key={type} value={type}>
              {t(label)}
            </option>
          ))}
        </select>
      </label>
      <label className="field">
        {t('permissionGroup.templateOptional')}
        <select value={templateGroupId} onChange={({ target }) => setTemplateGroupId(Number(target.value))}>
          <option value={0}>{t('permissionGroup.noTemplate')}</option>
          {groups.map(({ id, name }) => (
            <option key={id} value={id}>
              {name} (#{id})
            </option>
          ))}
        </select>
      </label>
    </SmallWindow>
  )
}

export const readGroupTarget = () => (routeParameters().get('target') === 'channel' ? 'channel' : 'server')
