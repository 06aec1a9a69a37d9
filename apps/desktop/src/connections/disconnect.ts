import type { ConnectionState, DisconnectRequest } from '@brondal/shared/connect/records.ts'
import { VoipConnectAbortedError } from '../session/joining/connect-errors.ts'
import { closeAudio } from './audio.ts'
import { tryActive } from './pins.ts'
import { getQuitMessage } from './quit-message.ts'
import type { Tab, TabRegistry } from './registry.ts'
import { syncActiveOwnTalking } from './speaking-tab.ts'
import { activateTab, emitConnectionsChanged } from './tabs.ts'

export async function disconnect(
  registry: TabRegistry,
  { connectionId }: DisconnectRequest = {},
): Promise<ConnectionState> {
  const tab = connectionId === undefined ? registry.activeTab : registry.tabs.get(connectionId)
  if (tab?.staying) stay(tab)
  else if (tab) await leave(registry, tab)
  return tryActive(registry)?.model.state ?? 'disconnected'
}

export async function disconnectAll(registry: TabRegistry): Promise<ConnectionState> {
  await Promise.all(registry.tabs.values().map((tab) => leave(registry, tab)))
  return 'disconnected'
}

export async function shutdown(registry: TabRegistry): Promise<void> {
  const closing = [...registry.tabs.values()]
  registry.tabs.clear()
  registry.activeTab = null
  for (const tab of closing) tab.closing.abort()
  // Whoever quits waits for a few seconds at most: no server may use up the time of the others.
  await Promise.allSettled(closing.map((tab) => sayGoodbye(registry, tab)))
}

/** Takes a tab away whose connection has ended. Where it was the active one, the last other one is now. */
export function removeTab(registry: TabRegistry, tab: Tab): void {
  const { tabs, news } = registry
  if (!tabs.delete(tab.id)) return
  news.onConnectionRemoved.tell(tab.id)
  const last = [...tabs.values()].at(-1)
  if (!last) announceNoTabs(registry, tab.id)
  else if (registry.activeTab === tab) activateTab(registry, last)
  else emitConnectionsChanged(registry)
  closeAudio(registry, tab)
}

/** People give up another server before they have left this one. */
function stay({ staying, session }: Tab) {
  staying?.abort(new VoipConnectAbortedError())
  session.service.broadcastState()
}

async function leave(registry: TabRegistry, tab: Tab) {
  tab.closing.abort()
  const leaving = sayGoodbye(registry, tab).catch(() => {})
  // Whoever has said goodbye is not heard there any more.
  registry.news.onAudioStateChanged.tell()
  // The tab stays until the server has been told, or has not listened for too long.
  await leaving
  removeTab(registry, tab)
}

const sayGoodbye = (registry: TabRegistry, { session }: Tab) =>
  session.service.disconnect(getQuitMessage(registry).trim())

function announceNoTabs(registry: TabRegistry, lastId: string) {
  const { broadcast, news } = registry
  registry.activeTab = null
  broadcast('connection.stateChanged', { connectionId: lastId, state: 'disconnected' })
  broadcast('connection.treeChanged', { connectionId: lastId, tree: [] })
  broadcast('connection.serverInfoChanged', { connectionId: lastId, serverInfo: null })
  news.onTreeChanged.tell([])
  syncActiveOwnTalking(registry)
  emitConnectionsChanged(registry)
}
