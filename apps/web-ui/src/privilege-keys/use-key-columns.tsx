import type { PermissionGroup } from '@brondal/shared/permissions/records.ts'
import type { PrivilegeKeyEntry } from '@brondal/shared/privilege-keys/records.ts'
import { useMemo } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import type { Column } from '../table/Table.tsx'
import { formatTime, TIME_WIDTH } from '../table/time.ts'

const CHANNEL_GROUP = 1
const SHOWN_OF_KEY = 18

export function useKeyColumns(
  serverGroups: PermissionGroup[],
  channelGroups: PermissionGroup[],
): Column<PrivilegeKeyEntry>[] {
  const t = useT()
  return useMemo(() => {
    function groupName({ type, groupId }: PrivilegeKeyEntry) {
      const groups = type === CHANNEL_GROUP ? channelGroups : serverGroups
      return groups.find(({ id }) => id === groupId)?.name ?? (groupId || '—')
    }
    return [
      {
        id: 'type',
        title: t('privilegeKey.type'),
        width: 'minmax(8.5em, 1.5fr)',
        cell: ({ type }) =>
          t(type === CHANNEL_GROUP ? 'privilegeKey.channelGroup' : 'privilegeKey.serverGroup'),
      },
      { id: 'group', title: t('privilegeKey.group'), cell: groupName },
      {
        id: 'channel',
        title: t('infoPanel.channel'),
        width: '6em',
        cell: ({ channelId }) => channelId || '—',
      },
      {
        id: 'created',
        title: t('privilegeKey.columnCreated'),
        width: TIME_WIDTH,
        cell: ({ created }) => formatTime(created),
      },
      {
        id: 'description',
        title: t('infoPanel.description'),
        width: 'minmax(7em, 2fr)',
        cell: ({ description, token }) => (
          <span title={token}>{description || token.slice(0, SHOWN_OF_KEY)}</span>
        ),
      },
    ]
  }, [t, serverGroups, channelGroups])
}
