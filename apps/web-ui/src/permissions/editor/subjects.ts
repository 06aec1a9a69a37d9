import type {
  PermissionEditorTab,
  PermissionGroupTarget,
  PermissionSubject,
} from '@brondal/shared/permissions/records.ts'

/** The tabs of the editor, each for one kind of subject that has permissions. */
export const TABS = [
  { id: 'groups-server', label: 'permissions.tab.serverGroups' },
  { id: 'groups-channel', label: 'permissions.tab.channelGroups' },
  { id: 'channel', label: 'permissions.tab.channel' },
  { id: 'client', label: 'permissions.tab.client' },
  { id: 'client-channel', label: 'permissions.tab.clientChannel' },
] as const satisfies { id: PermissionEditorTab; label: string }[]

/** The groups that a tab is about, if any. */
export function groupTargetForTab(tab: PermissionEditorTab): PermissionGroupTarget | undefined {
  if (tab === 'groups-server') return 'server'
  return tab === 'groups-channel' ? 'channel' : undefined
}

export const hasChannels = (tab: PermissionEditorTab) => tab === 'channel' || tab === 'client-channel'
export const hasClient = (tab: PermissionEditorTab) => tab === 'client' || tab === 'client-channel'

export type Choice = { groupId?: number; channelId?: number; clientDatabaseId?: number }

/** Whose permissions are edited. None before all is chosen that it takes. */
export function subjectOf(
  tab: PermissionEditorTab,
  { groupId, channelId, clientDatabaseId }: Choice,
): PermissionSubject | undefined {
  switch (tab) {
    case 'groups-server':
      return groupId === undefined ? undefined : { kind: 'server-group', groupId }
    case 'groups-channel':
      return groupId === undefined ? undefined : { kind: 'channel-group', groupId }
    case 'channel':
      return channelId === undefined ? undefined : { kind: 'channel', channelId }
    case 'client':
      return clientDatabaseId === undefined ? undefined : { kind: 'client', clientDatabaseId }
    case 'client-channel':
      return clientDatabaseId === undefined || channelId === undefined
        ? undefined
        : { kind: 'client-channel', clientDatabaseId, channelId }
  }
}

/** Equal for the same subject, and only then. Empty without one. */
export const subjectKey = (subject: PermissionSubject | undefined): string =>
  subject ? Object.values(subject).join(':') : ''
