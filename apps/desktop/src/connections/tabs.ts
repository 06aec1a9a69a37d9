import type { ConnectionTabInfo } from '@brondal/shared/records/connection.ts'
import type { RegistryCore, Tab } from './core.ts'
import type { TabOperations } from './operations.ts'

/** What people see of the tabs, and which one they look at. */
export function createTabs({ tabs, broadcast, service }: RegistryCore): TabOperations {
  return {
    listConnections: () => ({
      activeConnectionId: service.getActiveConnectionId(),
      connections: tabs.values().map(describeTab).toArray(),
    }),
    emitConnectionsChanged: () => broadcast('connection.tabsChanged', service.listConnections()),
    getActiveConnectionId: () => tabs.active?.id ?? null,

    async setActive({ connectionId }) {
      const tab = tabs.get(connectionId)
      if (!tab) throw new Error('Verbindung nicht gefunden')
      if (tab !== tabs.active) service.activateTab(tab)
      return service.listConnections()
    },
    activateTab(tab) {
      tabs.active = tab
      service.emitConnectionsChanged()
      const { id: connectionId, session } = tab
      broadcast('connection.stateChanged', { connectionId, state: session.getState() })
      broadcast('connection.treeChanged', { connectionId, tree: session.getTree() })
      broadcast('connection.serverInfoChanged', { connectionId, serverInfo: session.getServerInfo() })
      service.onTreeChanged.tell(session.getTree())
      service.syncActiveOwnTalking()
      service.onActiveConnectionChanged.tell()
    },

    async handleSystemResume() {
      await Promise.allSettled(tabs.values().map(({ session }) => session.handleSystemResume()))
    },
  }
}

function describeTab({ id, session }: Tab): ConnectionTabInfo {
  const info = session.getServerInfo()
  return {
    id,
    label: info?.name || info?.serverNickname || info?.address || 'Verbindung',
    address: info?.serverNickname || info?.address || '',
    state: session.getState(),
    away: session.isAway(),
    awayMessage: session.getAwayMessage(),
  }
}
