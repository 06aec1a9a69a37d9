import type { PermissionGroup } from '@brondal/shared/permissions/records.ts'
import { useMemo } from 'react'
import { useT } from '../../i18n/I18nProvider.tsx'
import { type Column, Table } from '../../table/Table.tsx'
import { GroupIcon } from '../GroupIcon.tsx'
import type { UseEditor } from './editor.ts'
import { isLoadingGroups } from './editor-state.ts'
import { GroupButtons } from './GroupButtons.tsx'

const KINDS: Record<number, string> = { 0: '[T] ', 2: '[Q] ' }

export function GroupList({ useEditor, title }: { useEditor: UseEditor; title: string }) {
  const t = useT()
  const groups = useEditor((state) => state.groups)
  const groupId = useEditor((state) => state.groupId)
  const isLoading = useEditor(isLoadingGroups)

  const columns = useMemo(
    (): Column<PermissionGroup>[] => [
      {
        id: 'name',
        title,
        cell: ({ name, type, iconId }) => (
          <>
            <GroupIcon iconId={iconId} />
            <span className="beside-icon">
              {KINDS[type]}
              {name}
            </span>
          </>
        ),
      },
    ],
    [title],
  )

  return (
    <>
      <Table
        label={title}
        columns={columns}
        rows={groups?.list ?? []}
        keyOf={({ id }) => id}
        note={!isLoading && t('permissions.noGroupsFromServer')}
        isLoading={isLoading}
        selected={isLoading ? undefined : groupId}
        onSelect={({ id }) => isLoading || useEditor.getState().choose({ groupId: id })}
      />
      <GroupButtons useEditor={useEditor} />
    </>
  )
}
