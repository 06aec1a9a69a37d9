import {
  type PluginConnectionCandidate,
  resolvePluginConnectionTarget,
} from '@brondal/shared/plugins/connection-target.ts'
import { pinnedTab } from '../application/pinned-tab.ts'
import { Failure } from '../i18n/failure.ts'
import type { RegistryCore, Tab } from './core.ts'
import type { PinOperations } from './operations.ts'

/** Which tab a call acts on. */
export function createPins({ tabs, service }: RegistryCore): PinOperations {
  return {
    runWithPinnedConnection: (connectionId, work) =>
      connectionId ? pinnedTab.run(connectionId, work) : work(),
    currentInvokeConnectionId: () => pinnedTab.getStore() || null,

    active() {
      const session = service.tryActive()
      if (session) return session
      throw new Failure(
        service.currentInvokeConnectionId() ? 'connection.tabOfWindowGone' : 'connection.notConnected',
      )
    },
    tryActive() {
      const pinned = service.currentInvokeConnectionId()
      const tab = pinned ? tabs.get(pinned) : tabs.active
      return tab?.session ?? null
    },
    trySession: (connectionId) =>
      connectionId ? (tabs.get(connectionId)?.session ?? null) : service.tryActive(),
    pluginSession(target) {
      const activeId = service.currentInvokeConnectionId() ?? service.getActiveConnectionId()
      const found = resolvePluginConnectionTarget(target, activeId, [...tabs.values()].map(asPluginsCallIt))
      if (!found.ok) throw new Failure(UNRESOLVED[found.reason], { target })
      return tabs.get(found.connectionId)!.session
    },
  }
}

const UNRESOLVED = {
  none: 'connection.notConnected',
  ambiguous: 'connection.ambiguous',
  missing: 'connection.notFound',
} as const

function asPluginsCallIt({ id, session }: Tab): PluginConnectionCandidate {
  const { address = '', serverNickname = '', name = '' } = session.model.serverInfo ?? {}
  return { id, address: address.trim(), label: serverNickname.trim() || name.trim() }
}
