import type { PluginConnection } from '@brondal/plugin-host/plugin-context.ts'
import type {
  ConnectionList,
  ConnectionTabInfo,
  SetActiveConnection,
} from '@brondal/shared/connect/records.ts'
import { t } from '../i18n/app-locale.ts'
import { Failure } from '../i18n/failure.ts'
import type { Tab, TabRegistry } from './registry.ts'
import { syncActiveOwnTalking } from './speaking-tab.ts'

// What people see of the tabs, and which one they look at.

export const listConnections = ({ tabs, activeTab }: TabRegistry): ConnectionList => ({
  activeConnectionId: activeTab?.id ?? null,
  connections: tabs.values().map(describeTab).toArray(),
})

export const listPluginConnections = ({ tabs, activeTab }: TabRegistry): PluginConnection[] =>
  tabs
    .values()
    .map((tab) => {
      const { id, label, address, state } = describeTab(tab)
      return {
        connectionId: id,
        address,
        label,
        connected: state === 'connected',
        active: tab === activeTab,
      }
    })
    .toArray()

export function emitConnectionsChanged(registry: TabRegistry): void {
  registry.broadcast('connection.tabsChanged', listConnections(registry))
}

export async function setActive(
  registry: TabRegistry,
  { connectionId }: SetActiveConnection,
): Promise<ConnectionList> {
  const tab = registry.tabs.get(connectionId)
  if (!tab) throw new Failure('connection.tabGone')
  if (tab !== registry.activeTab) activateTab(registry, tab)
  return listConnections(registry)
}

/** Whoever follows the active tab learns where this one stands. */
export function activateTab(registry: TabRegistry, tab: Tab): void {
  const { broadcast, news } = registry
  registry.activeTab = tab
  emitConnectionsChanged(registry)
  const { id: connectionId, session } = tab
  const { state, tree } = session.model
  broadcast('connection.stateChanged', { connectionId, state })
  broadcast('connection.treeChanged', { connectionId, tree })
  broadcast('connection.serverInfoChanged', { connectionId, serverInfo: session.service.getServerInfo() })
  news.onTreeChanged.tell(tree)
  syncActiveOwnTalking(registry)
  news.onActiveConnectionChanged.tell()
}

function describeTab(tab: Tab): ConnectionTabInfo {
  const { id, session } = tab
  const { serverInfo, state, isServerSilent, away, awayMessage } = session.model
  if (serverInfo) {
    const { name, serverNickname, address } = serverInfo
    // The tab keeps them when its server is lost.
    tab.names = { label: name || serverNickname || address, address: serverNickname || address }
  }
  return {
    id,
    label: tab.names?.label || t('connection.unnamedTab'),
    address: tab.names?.address ?? '',
    state,
    isSilent: isServerSilent,
    away,
    awayMessage,
  }
}
