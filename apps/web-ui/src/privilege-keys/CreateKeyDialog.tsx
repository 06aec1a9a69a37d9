import type { PermissionGroup } from '@brondal/shared/permissions/records.ts'
import { useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore, useShownTab } from '../store/client-store.ts'
import { CopyField } from '../text-input/CopyField.tsx'

/** Creates keys for a server group, one after the other. */
export function CreateKeyDialog({
  groups,
  onCreated,
  onClose,
}: {
  groups: PermissionGroup[]
  onCreated(): void
  onClose(): void
}) {
  const t = useT()
  const { ask } = useShownTab()
  const [chosenId, setChosenId] = useState<number>()
  const [description, setDescription] = useState('')
  const [created, setCreated] = useState('')
  const groupId = chosenId ?? groups[0]?.id

  async function create() {
    if (!groupId) throw new Error(t('privilegeKey.selectGroup'))
    const key = { type: 0, groupId, channelId: 0, description: description.trim() } as const
    const { token } = await ask('connection.createPrivilegeKey', key)
    setCreated(token)
    useClientStore.getState().showToast(t('privilegeKey.created'))
    onCreated()
    return false
  }

  return (
    <ModalDialog
      title={t('privilegeKey.titleAdd')}
      icon="client-permission_server_groups"
      width={460}
      act={t('privilegeKey.createButton')}
      hasCancel={false}
      buttons={
        <button type="button" onClick={onClose}>
          {t('common.close')}
        </button>
      }
      onConfirm={create}
      onClose={onClose}
    >
      <label className="field">
        {t('privilegeKey.type')}
        <select disabled>
          <option>{t('privilegeKey.serverGroup')}</option>
        </select>
      </label>
      <label className="field">
        {t('privilegeKey.group')}
        <select
          value={groupId}
          disabled={groups.length === 0}
          onChange={({ target }) => setChosenId(Number(target.value))}
        >
          {groups.length === 0 && <option>{t('privilegeKey.noGroups')}</option>}
          {groups.map(({ id, name }) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </select>
      </label>
      <label className="field">
        {t('infoPanel.channel')}
        <select disabled>
          <option>—</option>
        </select>
      </label>
      <label className="field">
        {t('infoPanel.description')}
        <input
          value={description}
          maxLength={255}
          autoComplete="off"
          onChange={({ target }) => setDescription(target.value)}
        />
      </label>
      <CopyField label={t('privilegeKey.createdKey')} text={created} />
    </ModalDialog>
  )
}
