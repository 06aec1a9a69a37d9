import type { PermissionGroupClient } from '@brondal/shared/permissions/records.ts'
import { useEffect, useEffectEvent, useState } from 'react'
import { useT } from '../../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../../icons/SpriteIcon.tsx'
import { ErrorMessage } from '../../page/ErrorMessage.tsx'
import { useClientStore, useShownTab } from '../../store/client-store.ts'
import { findInTree, isOwnClient, treeClientUniqueId } from '../../store/walk-tree.ts'
import { Table } from '../../table/Table.tsx'
import { useList } from '../../table/use-list.ts'
import { confirmLeavingOwnGroup } from '../groups/own-group.ts'
import { AddMemberDialog } from './AddMemberDialog.tsx'
import type { UseEditor } from './editor.ts'

/** Who is in a server group. */
export function Members({ useEditor, groupId }: { useEditor: UseEditor; groupId: number }) {
  const t = useT()
  const { ask } = useShownTab()
  const isBusy = useEditor((state) => state.isBusy)
  const { rows, isLoading, error, reload, takeAway } = useList(() =>
    ask('permissions.listGroupClients', { groupId }),
  )
  const [isAdding, setAdding] = useState(false)

  // People are also put into groups elsewhere. Whatever asks for the groups anew wants to know who is in them, too.
  const follow = useEffectEvent(() => void reload())
  useEffect(
    () => useEditor.subscribe(({ groups }, { groups: before }) => groups !== before && follow()),
    [useEditor],
  )

  async function add({ clientDatabaseId, uniqueId }: { clientDatabaseId?: number; uniqueId?: string }) {
    const member = clientDatabaseId
      ? { clientDatabaseId }
      : await ask('permissions.resolveClientDatabaseId', { uniqueId })
    await ask('permissions.addGroupClient', { groupId, ...member })
    await reload()
  }

  const remove = (member: PermissionGroupClient) =>
    useEditor.getState().act(async () => {
      const { clientDatabaseId, uniqueId } = member
      const group = useEditor.getState().groups?.list.find(({ id }) => id === groupId)
      if (group && isOwn(uniqueId) && !(await confirmLeavingOwnGroup(group.name))) return
      takeAway(member)
      await ask('permissions.removeGroupClient', { groupId, clientDatabaseId }).finally(reload)
    })

  return (
    <>
      <Table
        label={t('permissions.clientsInGroup')}
        columns={[
          {
            id: 'name',
            title: t('permissions.clientsInGroup'),
            width: '1fr',
            cell: ({ nickname, clientDatabaseId }) => nickname || `Client #${clientDatabaseId}`,
          },
          {
            id: 'id',
            title: '#',
            width: '4em',
            isNumber: true,
            cell: ({ clientDatabaseId }) => clientDatabaseId,
          },
          {
            id: 'remove',
            title: '',
            width: '38px',
            cell: (member) => (
              // The next row moves up under the pointer: a double click counts once.
              <button
                type="button"
                className="quiet"
                title={t('permissions.removeMember')}
                aria-label={t('permissions.removeMember')}
                disabled={isBusy}
                onClick={({ detail }) => detail <= 1 && remove(member)}
              >
                <SpriteIcon id="client-delete" />
              </button>
            ),
          },
        ]}
        rows={rows}
        keyOf={({ clientDatabaseId }) => clientDatabaseId}
        note={!error && t(isLoading ? 'common.loading' : 'permissions.noMembersYet')}
        isLoading={isLoading}
      />
      <ErrorMessage>{error}</ErrorMessage>
      <div className="group-buttons">
        <span className="muted">
          {!error &&
            (rows.length === 1
              ? t('permissions.memberCountOne')
              : t('permissions.memberCountMany', { count: rows.length }))}
        </span>
        <button type="button" disabled={isBusy} onClick={() => setAdding(true)}>
          {t('permissions.addMember')}
        </button>
      </div>
      {isAdding && <AddMemberDialog onAdd={add} onClose={() => setAdding(false)} />}
    </>
  )
}

function isOwn(uniqueId: string | undefined): boolean {
  const own = findInTree(useClientStore.getState().tree, (node) => node.type === 'user' && isOwnClient(node))
  return own !== null && treeClientUniqueId(own) === uniqueId
}
