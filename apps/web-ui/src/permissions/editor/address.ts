/*
 * Turns the route parameters of a window into the tab and the ids that the editor starts with.
 */
import type { PermissionEditorTab } from '@brondal/shared/permissions/records.ts'
import { routeParameters } from '../../page/window-route.ts'
import { positiveInteger } from '../../store/walk-tree.ts'
import { TABS } from './subjects.ts'

/** What the window was opened for. */
export type EditorAddress = {
  tab: PermissionEditorTab
  groupId?: number
  channelId?: number
  /** Somebody who is online, or whom the server only remembers. */
  clientId?: number
  clientDatabaseId?: number
}

export function readEditorAddress(fragment?: string): EditorAddress {
  const parameters = routeParameters(fragment)
  const idAt = (name: string) => positiveInteger(parameters.get(name)) ?? undefined
  // A missing or unknown tab becomes 'groups-server', because only ids listed in `TABS` are
  // accepted. Each id is read on its own, so one may be undefined beside others that are set.
  return {
    tab: TABS.find(({ id }) => id === parameters.get('tab'))?.id ?? 'groups-server',
    groupId: idAt('groupId'),
    channelId: idAt('channelId'),
    clientId: idAt('clientId'),
    clientDatabaseId: idAt('clientDatabaseId'),
  }
}
