import type { ConnectionTabInfo } from '@brondal/shared/connect/records.ts'
import { t } from '../i18n/app-locale.ts'
import { Failure } from '../i18n/failure.ts'
import type { RegistryCore, Tab } from './core.ts'
import type { TabOperations } from './operations.ts'

/** What people see of the tabs, and which one they look at. */
export function createTabs({ tabs, broadcast, service }: RegistryCore): TabOperations {
  return {
    listConnections: () => ({
      activeConnectionId: service.getActiveConnectionId(),
      connections: tabs.values().map(describeTab).toArray(),
    }),
    listPluginConnections: () =>
      tabs
        .values()
        .map((tab) => {
          const { id, label, address, state } = describeTab(tab)
          return {
            connectionId: id,
            address,
            label,
            connected: state === 'connected',
            active: tab === tabs.active,
          }
        })
        .toArray(),
    emitConnectionsChanged: () => broadcast('connection.tabsChanged', service.listConnections()),
    getActiveConnectionId: () => tabs.active?.id ?? null,

    async setActive({ connectionId }) {
      const tab = tabs.get(connectionId)
      if (!tab) throw new Failure('connection.tabGone')
      if (tab !== tabs.active) service.activateTab(tab)
      return service.listConnections()
    },
    activateTab(tab) {
      tabs.active = tab
      service.emitConnectionsChanged()
      const { id: connectionId, session } = tab
      const { state, tree } = session.model
      broadcast('connection.stateChanged', { connectionId, state })
      broadcast('connection.treeChanged', { connectionId, tree })
      broadcast('connection.serverInfoChanged', {
        connectionId,
        serverInfo: session.service.getServerInfo(),
      })
      service.onTreeChanged.tell(tree)
      service.syncActiveOwnTalking()
      service.onActiveConnectionChanged.tell()
    },

    async handleSystemResume() {
      await Promise.allSettled(tabs.values().map(({ session }) => session.service.handleSystemResume()))
    },
  }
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
