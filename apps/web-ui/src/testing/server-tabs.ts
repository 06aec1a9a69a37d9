import type { ChatMessage } from '@brondal/shared/records/chat.ts'
import type { ConnectionList, ConnectionState } from '@brondal/shared/records/connection.ts'
import type { ServerInfo, TreeNode } from '@brondal/shared/records/tree-info.ts'
import { connectBridge } from './bridge.ts'

export type TestServer = { address: string; name: string; tree: TreeNode[]; messages?: ChatMessage[] }
type Tab = { id: string; state: ConnectionState; server: TestServer }

/**
 * A main process with server tabs, in memory. It answers and tells events in the order of the real one. `answers` go
 * before its own, and `holdBack` lets the next answers to a request come late.
 */
export function connectServerTabs(
  servers: TestServer[],
  answers: Record<string, (payload: never) => unknown> = {},
) {
  const tabs: Tab[] = []
  let activeId: string | null = null
  const heldBack = new Map<string, Promise<void>>()
  const active = () => tabs.find(({ id }) => id === activeId)

  const list = (): ConnectionList => ({
    activeConnectionId: activeId,
    connections: tabs.map(({ id, state, server: { name, address } }) => ({
      id,
      state,
      label: name,
      address,
    })),
  })

  function show(tab: Tab | undefined) {
    activeId = tab?.id ?? null
    bridge.emit('connection.tabsChanged', list())
    if (tab) tell(tab)
  }

  function tell({ id: connectionId, state, server }: Tab) {
    const isIn = state === 'connected'
    bridge.emit('connection.stateChanged', { connectionId, state })
    bridge.emit('connection.treeChanged', { connectionId, tree: isIn ? structuredClone(server.tree) : [] })
    bridge.emit('connection.serverInfoChanged', { connectionId, serverInfo: isIn ? infoOf(server) : null })
  }

  const own: Record<string, (payload: never) => unknown> = {
    'connection.listTabs': list,
    'connection.getState': () => active()?.state ?? 'disconnected',
    'connection.getTree': () => structuredClone(active()?.server.tree ?? []),
    'connection.getServerInfo': () => (active() ? infoOf(active()!.server) : null),
    'connection.getChannelInfo': () => null,
    'connection.getUserInfo': () => null,
    'connection.chooseTab': ({ connectionId }: { connectionId: string }) => {
      show(tabs.find(({ id }) => id === connectionId))
      return list()
    },
    'connection.connect': async ({ address, newTab }: { address: string; newTab?: boolean }) => {
      const server = servers.find((known) => known.address === address)
      const reused = newTab ? undefined : active()
      const tab = reused ?? {
        id: `tab-${tabs.length + 1}`,
        state: 'connecting',
        server: server ?? servers[0]!,
      }
      if (!reused) tabs.push(tab)
      tab.state = 'connecting'
      show(tab)
      await Promise.resolve()
      if (!server) {
        tab.state = 'error'
        if (!reused) tabs.splice(tabs.indexOf(tab), 1)
        show(reused ?? tabs.at(-1))
        throw new Error('Server nicht gefunden')
      }
      Object.assign(tab, { state: 'connected', server })
      tell(tab)
      return 'connected'
    },
    'connection.disconnect': ({ connectionId = activeId }: { connectionId?: string | null } = {}) => {
      const closed = tabs.findIndex(({ id }) => id === connectionId)
      if (closed >= 0) tabs.splice(closed, 1)
      show(active() ?? tabs.at(-1))
      return 'disconnected'
    },
    'connection.disconnectAll': () => {
      tabs.length = 0
      show(undefined)
      return 'disconnected'
    },
    'chat.getMessages': (channelId: string) =>
      (active()?.server.messages ?? []).filter((message) => message.channelId === channelId),
  }

  const bridge = connectBridge(async (name, payload) => {
    // What people did until now counts, however late they hear of it.
    const answer = (answers[name] ?? own[name])?.(payload as never)
    await heldBack.get(name)
    return answer
  })

  return {
    ...bridge,
    /** The answers to this request wait until the returned function is called. */
    holdBack(name: string): () => void {
      const { promise, resolve } = Promise.withResolvers<void>()
      heldBack.set(name, promise)
      return () => {
        heldBack.delete(name)
        resolve()
      }
    },
    /** The connection of a tab breaks, or comes back. */
    setState(connectionId: string, state: ConnectionState) {
      const tab = tabs.find(({ id }) => id === connectionId)!
      tab.state = state
      tell(tab)
    },
  }
}

function infoOf({ name, address }: TestServer): ServerInfo {
  return {
    ...{
      name,
      address,
      uniqueId: `uid-of-${name}`,
      version: '3',
      license: '',
      licenseId: 0,
      onlineSince: '',
    },
    currentClients: 1,
    maxClients: 32,
    channelCount: 1,
    bannerMode: 2,
    bannerInterval: 0,
  }
}
