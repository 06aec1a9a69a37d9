import {
  type PluginConnectionCandidate,
  resolvePluginConnectionTarget,
} from '@brondal/shared/plugins/connection-target.ts'
import { pinnedTab } from '../application/pinned-tab.ts'
import { Failure } from '../i18n/failure.ts'
import type { TabSession } from '../session/session.ts'
import type { Tab, TabRegistry } from './registry.ts'

// Which tab a call acts on.

export const runWithPinnedConnection = <Result>(connectionId: string | undefined, work: () => Result) =>
  connectionId ? pinnedTab.run(connectionId, work) : work()

/** The tab that the running work is pinned to. */
const currentInvokeConnectionId = () => pinnedTab.getStore() || null

export function active(registry: TabRegistry): TabSession {
  const session = tryActive(registry)
  if (session) return session
  throw new Failure(currentInvokeConnectionId() ? 'connection.tabOfWindowGone' : 'connection.notConnected')
}

export function tryActive({ tabs, activeTab }: TabRegistry): TabSession | null {
  const pinned = currentInvokeConnectionId()
  const tab = pinned ? tabs.get(pinned) : activeTab
  return tab?.session ?? null
}

export const trySession = (registry: TabRegistry, connectionId?: string): TabSession | null =>
  connectionId ? (registry.tabs.get(connectionId)?.session ?? null) : tryActive(registry)

export function pluginSession({ tabs, activeTab }: TabRegistry, target: string): TabSession {
  const activeId = currentInvokeConnectionId() ?? activeTab?.id ?? null
  const found = resolvePluginConnectionTarget(target, activeId, [...tabs.values()].map(asPluginsCallIt))
  if (!found.ok) throw new Failure(UNRESOLVED[found.reason], { target })
  return tabs.get(found.connectionId)!.session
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
